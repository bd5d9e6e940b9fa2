/** From the application's other pages to the Lab, and back to the inputs of the engines. */
import { byId } from '../base/dom';

/** Once the page it stands on is shown. */
const scrollTo = (id: string): void => void setTimeout(() => byId(id)?.scrollIntoView({ behavior: 'smooth' }), 60);

export function itGoStrategyLab(): void {
  window.go('analyser');
  window.showPage('anl-page-lab');
  scrollTo('pyeCard');
}

export function pyeGoIT(): void {
  window.hmNav('it');
  scrollTo('page-intelligent-trading');
}
