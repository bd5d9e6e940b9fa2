import type { Input } from './chart_file';

/** The inputs of an MT5 preset, in its order. What follows "||" is for optimisations. */
export function presetInputs(text: string): Input[] {
  return text.split('\n').flatMap((given) => {
    const line = given.trim();
    const equals = line.indexOf('=');
    if (/^[;#]/.test(line) || equals < 0) return [];
    const name = line.slice(0, equals).trim();
    const [value] = line.slice(equals + 1).split('||');
    return /^[A-Za-z_][A-Za-z0-9_]*$/.test(name) ? [[name, value!.trim()]] : [];
  });
}
