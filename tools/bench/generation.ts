import { generateMQL5Code } from '../../page/ea_codegen/assembly';
import { EVERYTHING, formWith } from '../../page/ea_codegen/testing';
import { virarModule } from '../../page/ea_codegen/virar_module/testing';

const RUNS = 20;

/** The median time of some generations, including the time in which `module` makes its text. */
function timeOf(module: () => string): number {
  const form = formWith(...EVERYTHING);
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now();
    generateMQL5Code({ ...form, virarModule: module() });
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[RUNS / 2]!;
}

/**
 * One Expert Advisor with every switch on: the time that a trader waits for it, and its size. With the Virar module it
 * may take a quarter longer than without.
 */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const source = generateMQL5Code(formWith(...EVERYTHING));
  const size = Math.round(source.length / 1024);
  timeOf(virarModule);
  return [
    [`Expert Advisor with everything on (${size} KB)`, timeOf(virarModule)],
    ['the same without the Virar module', timeOf(() => '')],
  ];
}
