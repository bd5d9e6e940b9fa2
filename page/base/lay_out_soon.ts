/**
 * For sections with `content-visibility: auto`. Until one is laid out its height is a guess, and the scroll bar would
 * jump when it comes into view. So they follow one by one as soon as there is time.
 */
export function layOutSoon(sections: HTMLElement[], isShown: () => boolean): void {
  for (const section of sections) section.style.contentVisibility = '';
  const next = () => {
    const section = sections.shift();
    if (!section || !isShown()) return;
    section.style.contentVisibility = 'visible';
    requestIdleCallback(next);
  };
  requestIdleCallback(next);
}
