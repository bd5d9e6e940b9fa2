import { fill } from '../../base/dom';
import { brainCard } from '../pages/brain_card';
import { SA } from '../state';

/** Draws the Virar card on the Overview: after a load, and whenever a source is confirmed or cleared. */
export const renderBrainCard = (): void => fill('brain-card-host', brainCard(SA));
