export interface NewInput {
  type: 'bool' | 'string' | 'int' | 'double';
  name: string;
  /** Written as MQL5: a text has its quotes. */
  value: string;
  caption: string;
}

const print = ({ type, name, value, caption }: NewInput, width: number): string =>
  `input ${type.padEnd(6)} ${name.padEnd(width)} = ${value};  // ${caption}`;

export function printInputs(inputs: readonly NewInput[]): string {
  const width = Math.max(...inputs.map(({ name }) => name.length));
  return inputs.map((input) => print(input, width)).join('\n');
}
