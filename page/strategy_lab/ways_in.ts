/** From the application's other pages to the Lab, and back to the inputs of the engines. */
import { byId } from '../base/dom';
import { chooseEngine, chooseStyle, engineField } from './card/engine_choice';

const scrollTo = (id: string): void => byId(id)?.scrollIntoView({ behavior: 'smooth' });

/** The Lab tests what the user comes from, also through the Analyser: the forms of Custom Build, or an engine. */
export function itGoStrategyLab(): void {
  if (window.__activeMode === 'custom') chooseEngine('custom');
  if (window.__activeMode === 'it') chooseStyle();
  window.go('analyser');
  window.showPage('anl-page-lab');
  scrollTo('pyeCard');
}

/** To where the chosen engine is set up. */
export function pyeGoIT(): void {
  const isCustom = engineField().value === 'custom';
  window.hmNav(isCustom ? 'custom' : 'it');
  if (!isCustom) scrollTo('page-intelligent-trading');
}
