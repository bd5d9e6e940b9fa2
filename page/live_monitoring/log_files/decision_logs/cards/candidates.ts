import { badge, type Cell, card, figureCell, table } from '../../../../base/components';
import { fixed } from '../../../../base/format';
import { type Html, html } from '../../../../base/html';
import { countText } from '../../texts';
import type { Candidate, Decisions } from '../decisions';

const SHOWN = 400;
const TONES: Partial<Record<Candidate['decision'], 'green' | 'red'>> = { OPENED: 'green', ERROR: 'red' };
const HEAD: Cell[] = [
  'Time',
  'Book',
  'Side',
  'Decision',
  'Blocked by',
  figureCell('Confidence'),
  figureCell('Spread'),
  'Regime',
  'Reason',
  'Ticket',
];

const printCandidate = (signal: Candidate): Cell[] => [
  signal.timestamp,
  signal.book,
  signal.direction_attempted,
  { text: html`<b>${signal.decision}</b>`, tone: TONES[signal.decision] },
  signal.gate,
  figureCell(signal.ai_confidence === undefined ? '—' : fixed(signal.ai_confidence, 2)),
  figureCell(countText(signal.spread)),
  signal.ti_regime_name,
  signal.reason,
  signal.ticket,
];

export const candidatesCard = ({ candidates }: Decisions): Html =>
  card({
    title: '📋 Candidates',
    class: 'log-table',
    actions: badge(`${countText(candidates.length)}${candidates.length > SHOWN ? `, first ${SHOWN} shown` : ''}`),
    body: table({ head: HEAD, rows: candidates.slice(0, SHOWN).map(printCandidate) }),
  });
