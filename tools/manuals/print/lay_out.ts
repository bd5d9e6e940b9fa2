/**
 * Runs in a manual before it is printed: a picture that just misses the end of a page would leave much of it white. It
 * becomes a little smaller and stays there.
 */
export function fitPictures(): void {
  const SMALLEST = 0.7;
  // Columns as large as a page break where pages do, and can be measured.
  const { style } = document.body;
  style.cssText = 'columns: 176mm; column-gap: 0; column-fill: auto; width: 176mm; height: 259mm';
  const pageEnd = document.body.getBoundingClientRect().bottom;
  const front = [...document.querySelectorAll<HTMLElement>('.cover-page, .contents')];
  for (const part of front) part.style.display = 'none';
  for (const image of document.querySelectorAll<HTMLImageElement>('.help-figure > img')) {
    const full = image.getBoundingClientRect();
    image.style.width = '9px';
    // What has moved to the next column would stay there, unless all is laid out anew.
    style.display = 'none';
    document.body.getBoundingClientRect();
    style.display = '';
    const tiny = image.getBoundingClientRect();
    const caption = image.parentElement!.getBoundingClientRect().bottom - tiny.bottom;
    const size = (pageEnd - tiny.top - caption) / full.height;
    const fits = tiny.left < full.left && size >= SMALLEST;
    image.style.width = fits ? `${Math.floor(size * full.width)}px` : '';
  }
  for (const part of front) part.style.display = '';
  style.cssText = '';
}
