import type { Input } from '../../source/view';
import type { Edit } from '../changes';

/** An expression stays as its author wrote it. */
const isNumber = ({ type, value }: Input): boolean => type !== 'string' && /^\d[\d.]*$/.test(value);

/** A whole number in the notation that the input's type asks for. */
const numberFor = (input: Input, value: number): string => (input.type === 'double' ? `${value}.0` : String(value));

/** Gives inputs other numbers: all of them or none. */
export const settingNumbers =
  (values: Readonly<Record<string, number>>): Edit =>
  (source) => {
    const inputs = Object.keys(values).map((name) => source.input(name));
    if (!inputs.every((input) => input && isNumber(input))) return 'no place';
    // From the end, so that the places before stay.
    return (inputs as Input[])
      .filter(({ name, value }) => Number(value) !== values[name])
      .sort((a, b) => b.place.start - a.place.start)
      .reduce((view, input) => view.setValue(input, numberFor(input, values[input.name]!)), source);
  };
