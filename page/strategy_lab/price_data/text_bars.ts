/** What the page reads of a text export: when its bars open. */

const firstLines = (text: string, most: number): string[] => text.slice(0, most * 200).split(/[\r\n]+/, most);

/** Headings, and what a cut-off text begins with, are no bars. */
const isBar = (line: string): boolean => /^\d/.test(line);

function lastBar(text: string): string | undefined {
  for (let end = text.length; end > 0; ) {
    const start = text.lastIndexOf('\n', end - 1) + 1;
    const line = text.slice(start, end);
    if (isBar(line)) return line;
    end = start - 1;
  }
  return undefined;
}

/** The first and the last line that begin with a digit, as they stand in the file. */
export const outerBars = (text: string): (string | undefined)[] => [firstLines(text, 1000).find(isBar), lastBar(text)];

/** The opening times of the first bars, in Unix seconds. */
export const textTimes = (text: string, most: number): number[] =>
  firstLines(text, most).flatMap((line) => {
    const [, year, month, day, hour = 0, minute = 0] =
      /^(\d{4})[.\-/](\d\d)[.\-/](\d\d)(?:[\t ,]+(\d\d):(\d\d))?/.exec(line) ?? [];
    return year ? [Date.UTC(+year, +month! - 1, +day!, +hour, +minute) / 1000] : [];
  });

/** The prices of some bars from all over the text, as they stand there. */
export const samplePrices = (text: string, bars = 200): string[] =>
  Array.from({ length: bars }, (_, at) => {
    const start = text.indexOf('\n', (text.length / bars) * at) + 1;
    return text.slice(start, start + 200).split(/[\r\n]/, 1)[0]!;
  })
    .filter(isBar)
    .flatMap((line) => {
      const [first = '', second = '', ...others] = line.split(/[\t,]/);
      const hasClock = second.includes(':') && !first.includes(':');
      return (hasClock ? others : [second, ...others]).slice(0, 4);
    });
