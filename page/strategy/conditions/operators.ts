/** Whether a value meets a bound, by operator. Crosses are not among them: they need two values. */
export const HOLDS: Record<string, (value: number, bound: number) => boolean> = {
  '>': (value, bound) => value > bound,
  '<': (value, bound) => value < bound,
  '>=': (value, bound) => value >= bound,
  '<=': (value, bound) => value <= bound,
  '==': (value, bound) => value === bound,
};

const TURNED: Record<string, string> = {
  '>': '<',
  '<': '>',
  '>=': '<=',
  '<=': '>=',
  crosses_above: 'crosses_below',
  crosses_below: 'crosses_above',
};

/** An operator turned round: above becomes below. "==" stays. */
export const turned = (operator: string): string => TURNED[operator] ?? operator;
