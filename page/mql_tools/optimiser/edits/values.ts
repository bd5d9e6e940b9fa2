import type { Input, SourceView } from '../../source/view';
import type { Edit } from '../changes';

/** An expression stays as its author wrote it. */
const isNumber = ({ type, value }: Input): boolean => type !== 'string' && /^\d[\d.]*$/.test(value);

/** A whole number in the notation that the input's type asks for. */
const numberFor = (input: Input, value: number): string => (input.type === 'double' ? `${value}.0` : String(value));

/** Gives inputs other numbers: all of them or none. */
export const settingNumbers =
  (values: Readonly<Record<string, number>>): Edit =>
  (source) => {
    let edited: SourceView = source;
    for (const [name, value] of Object.entries(values)) {
      const input = edited.input(name);
      if (!input || !isNumber(input)) return 'no place';
      edited = edited.setValue(input, numberFor(input, value));
    }
    return edited;
  };
