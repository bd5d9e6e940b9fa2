/** Colours that a figure earns. */
import type { Tone } from './components';

/** Nothing won is nothing lost. */
export const signTone = (value: number): Tone => (value > 0 ? 'green' : value < 0 ? 'red' : 'grey');

/** Green from the first limit on, amber from the second, else red. */
export const verdict = (value: number, green: number, amber: number): Tone =>
  value >= green ? 'green' : value >= amber ? 'amber' : 'red';
