/** Charts and chart templates are the same kind of file: lines in UTF-16 with its mark, in Windows' line ends. */
export const printChart = (lines: string[]): Buffer => Buffer.from(`\uFEFF${lines.join('\r\n')}\r\n`, 'utf16le');

export interface Expert {
  /** Without ".ex5". */
  name: string;
  /** Folders from "Experts" down to the file's. */
  folder: string[];
  inputs: [name: string, value: string][];
}

/** Attaches an engine to the chart and lets it trade. */
export const expertBlock = ({ name, folder, inputs }: Expert): string[] => [
  '<expert>',
  `name=${name}`,
  `path=${[...folder, name].join('\\')}.ex5`,
  'expertmode=1',
  '<inputs>',
  ...inputs.map(([input, value]) => `${input}=${value}`),
  '</inputs>',
  '</expert>',
];
