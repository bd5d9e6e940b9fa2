import { fill } from '../../base/dom';
import { publish } from '../../base/publish';
import { brainCard } from '../pages/brain_card';

declare global {
  interface PageNames {
    /** Draws the Virar card on the Overview: after a load, and whenever a source is confirmed or cleared. */
    renderBrainCard: () => void;
  }
}

export const startBrain = (): void => publish({ renderBrainCard: () => fill('brain-card-host', brainCard(window.SA)) });
