import { generateMQL5Code } from '../../page/ea_codegen/assembly';
import { EVERYTHING, formWith } from '../../page/ea_codegen/testing';

/** One Expert Advisor with every switch on: the time that a trader waits for it, and its size. */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const form = formWith(...EVERYTHING);
  generateMQL5Code(form);
  const start = performance.now();
  const source = generateMQL5Code(form);
  return [[`Expert Advisor with everything on (${Math.round(source.length / 1024)} KB)`, performance.now() - start]];
}
