/** The whole file: one blank line between sections, none at the edges of a block. */
export const printSource = (sections: (string | undefined)[]): string =>
  `${sections
    .filter(Boolean)
    .join('\n\n')
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/\{\n\n/g, '{\n')
    .replace(/\n\n([ \t]*\})/g, '\n$1')
    .trim()}\n`;
