/** Of the trades that a list, a grid or a hedge is about. */
export type Side = 'buy' | 'sell';
export const SIDES: readonly Side[] = ['buy', 'sell'];
