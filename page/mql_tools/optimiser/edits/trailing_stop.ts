import { fill } from '../../../ea_codegen/mql';
import type { SourceView } from '../../source/view';
import type { Edit } from '../changes';
import { declaring, type NewInput } from './new_inputs';
import withoutMagic from './no_trailing_stop.mqh';
import { append, branchAround } from './places';
import template from './trailing_stop.mqh';

/** In broker points. */
export interface Trail {
  activate: number;
  distance: number;
}

const FUNCTION = 'ManageTrailingStops';

export const trailInputs = ({ activate, distance }: Trail): NewInput[] => [
  { type: 'bool', name: 'UseTrailingStop', value: 'true', caption: 'Enable trailing stop on BUY positions' },
  { type: 'double', name: 'TrailingActivatePts', value: `${activate}.0`, caption: 'Activate after X pts profit' },
  {
    type: 'double',
    name: 'TrailingDistancePts',
    value: `${distance}.0`,
    caption: 'Trail this many points behind price',
  },
];

export const declareTrail = (trail: Trail): Edit => declaring('Trailing Stop (Optimised)', trailInputs(trail));

const KNOWN_MAGIC = ['Inp_MagicNumber', 'InpMagicNumber', 'MagicNumber'];

/** The input by which the Expert Advisor knows its positions. It is a number: `UseMagic` is none. */
export function magicOf(source: SourceView): string | undefined {
  const names = source.inputs.filter(({ type }) => /^u?(int|long|short)$/.test(type)).map(({ name }) => name);
  return KNOWN_MAGIC.find((name) => names.includes(name)) ?? names.find((name) => /magic/i.test(name));
}

/** In front of `OnDeinit` and its comment, where all that a function reads is declared there. */
function placeBeforeDeinit(source: SourceView, reads: string): number | undefined {
  const start = /^[ \t]*void[ \t]+OnDeinit\s*\([^)]*\)\s*\{/m.exec(source.code)?.index;
  if (start === undefined || start < source.input(reads)!.place.start || branchAround(source, start) !== undefined)
    return undefined;
  let place = start;
  for (let line = source.lineAt(start - 1); source.text.startsWith('//', line.start); line = source.lineAt(place - 1))
    place = line.start;
  return place;
}

/** Adds the function that lets the stops follow, with the inputs that it reads. */
export const addTrail =
  (trail: Trail): Edit =>
  (source) => {
    if (source.body(FUNCTION)) return source;
    const declared = declareTrail(trail)(source);
    if (declared === 'no place' || declared.uses(FUNCTION)) return 'no place';
    const magic = magicOf(declared);
    const text = magic ? fill(template, { magic }) : withoutMagic;
    const start = placeBeforeDeinit(declared, 'UseTrailingStop');
    return start === undefined
      ? append(declared, text)
      : declared.replace({ start, end: start }, `${text.trimEnd()}\n\n`);
  };

/** Calls that function first on every tick. */
export const callTrail: Edit = (source) => {
  const tick = source.body('OnTick');
  if (!tick || !source.body(FUNCTION)) return 'no place';
  if (source.code.slice(tick.start, tick.end).includes(FUNCTION)) return source;
  return source.insertLines(tick.start, `    ${FUNCTION}();  // Trailing stop (Optimised)`);
};
