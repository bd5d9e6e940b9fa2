/** Where a setting stands, in the words that a trader sees. */
import { PAGES } from '../app_shell/pages';
import { INDICATORS } from './indicators';

const HEADINGS = ['Build', 'Risk & Positions', 'Intelligence', 'Filters'];
/** The pages of the strategy. */
export const FORMS = PAGES.filter(
  ({ sidebar, heading }) => sidebar === 'generator' && heading && HEADINGS.includes(heading),
);

/** The indicator, or the part of its page, that a control belongs to. */
export const headingOf = (control: Element): string | null | undefined =>
  INDICATORS.find(({ params }) => params.some((param) => param === control.id))?.name ??
  control.closest('.section, .card')?.querySelector('.section-title, .card-title')?.textContent;
