import { SLOTS } from '../strategy/slot_fields';

const signal = (side: string) => ({
  [`${side.toLowerCase()}-cond`]: `What the signal buffer has to show for a ${side}. All other ${side} conditions must hold too. The last choice leaves it without a say.`,
  [`${side.toLowerCase()}-level`]: `The value that the ${side} signal compares with, in the indicator’s own unit. Signals about 0 or a second buffer ignore it.`,
});

const slot: Record<string, string> = {
  enabled:
    'Lets this indicator decide on entries: none opens unless every enabled indicator agrees. Off keeps its settings for later.',
  name: 'File name in the folder MQL5/Indicators, without its ending; with its subfolder if it is in one. If it is missing, the EA does not start.',
  tf: 'The bars on which the indicator is calculated. Higher timeframes change their mind less often. {label Current Chart} follows the EA’s chart.',
  'buf-idx':
    'Number of the buffer with the signal, counted from 0. The wrong one gives wrong trades: look it up in the indicator’s source.',
  shift:
    '0 reads the bar that still forms, whose value can vanish again. 1 reads the last closed bar: later by a bar, and final.',
  'total-bufs':
    'How many buffers the EA reads. With more than the indicator has, reading fails and no trade opens: the journal says so.',
  ...signal('BUY'),
  ...signal('SELL'),
  role: 'All choices but {label Exit Only} do the same: entries need this indicator’s consent.',
  label: 'Names the indicator among the EA’s inputs and in the journal. It has no effect on trading.',
};

export const customIndicators: Record<string, string> = {
  ...Object.fromEntries(SLOTS.flatMap((n) => Object.entries(slot).map(([field, tip]) => [`ci-${n}-${field}`, tip]))),
  'ci-0-buf2-idx':
    'The buffer, counted from 0, with which signals like “crosses above Buffer[1]” compare the first one. Other signals ignore it.',
};
