import { fill } from '../../../ea_codegen/mql';
import { magicOf } from '../../source/magic';
import type { NewInput } from '../../source/new_inputs';
import { addFunctions } from '../../source/places';
import type { Edit } from '../changes';
import { declaring } from './declaring';
import withoutMagic from './no_trailing_stop.mqh';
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

/** Adds the function that lets the stops follow, with the inputs that it reads. */
export const addTrail =
  (trail: Trail): Edit =>
  (source) => {
    if (source.body(FUNCTION)) return source;
    const declared = declareTrail(trail)(source);
    if (declared === 'no place' || declared.uses(FUNCTION)) return 'no place';
    const magic = magicOf(declared);
    const text = magic ? fill(template, { magic }) : withoutMagic;
    return addFunctions(declared, text, declared.input('UseTrailingStop')!.place.start);
  };

/** Calls that function first on every tick. */
export const callTrail: Edit = (source) => {
  const tick = source.body('OnTick');
  if (!tick || !source.body(FUNCTION)) return 'no place';
  if (source.code.slice(tick.start, tick.end).includes(FUNCTION)) return source;
  return source.insertLines(tick.start, `    ${FUNCTION}();  // Trailing stop (Optimised)`);
};
