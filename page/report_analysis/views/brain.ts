import { brainCard } from '../pages/brain_card';
import { fill } from '../utilities';

declare global {
  /** Draws the Virar card on the Overview: after a load, and whenever a source is confirmed or cleared. */
  var renderBrainCard: () => void;
}

export const startBrain = (): void =>
  void Object.assign(window, { renderBrainCard: () => fill('brain-card-host', brainCard(window.SA)) });
