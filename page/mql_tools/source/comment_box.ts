/** The boxes of comments that MQL5 sources are headed with. */
export const RULER = `//+${'-'.repeat(66)}+`;

/** One line between the sides of a box. A longer one pushes the right side out. */
export const boxed = (text = ''): string => `${`//| ${text}`.padEnd(69)}|`;
