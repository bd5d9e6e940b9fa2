/** What happens when the manuals' texts have arrived, right after the page's start. */
import { fill } from '../../base/dom';
import { raw } from '../../base/html';
import { drawGuideCard } from './downloads';
import { SEAT_CHAPTER } from './tables';

/** The chapter on Run 24/7 follows the one on deployment. A second call changes nothing. */
function insertSeatChapter(): void {
  const { HELP, HELP_BODIES, HELP_SEAT } = window;
  const list = HELP?.it;
  if (!list || !HELP_BODIES || list.some(({ id }) => id === SEAT_CHAPTER)) return;
  const at = list.findIndex(({ id }) => id === 'it-deploy');
  list.splice(at < 0 ? list.length : at + 1, 0, { id: SEAT_CHAPTER, title: HELP_SEAT.title, body: '' });
  HELP_BODIES[SEAT_CHAPTER] = HELP_SEAT.body;
}

export function helpTextsCame(): void {
  insertSeatChapter();
  fill('helpManualContent', raw(window.HELP_CUSTOM));
  drawGuideCard();
}
