/** A currency pair's price: it moves in the fifth decimal, gold in the second. */
export const isPairPrice = (price: number): boolean => price < 20;

export const isWin = ({ pnl }: { pnl: number }): boolean => pnl > 0;
export const isLoss = ({ pnl }: { pnl: number }): boolean => pnl < 0;
