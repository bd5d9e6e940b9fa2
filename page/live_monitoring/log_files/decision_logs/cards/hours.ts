import { card } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import { hourColumns } from '../../hour_columns';
import { countText } from '../../texts';
import type { Decisions } from '../decisions';

const NOTE =
  'Bar = candidates that hour (server time); the solid part opened, the faint part was blocked. Hours with evaluations but no bar are hours the signal never formed.';

export const hoursCard = ({ hours }: Decisions): Html =>
  card({
    title: '🕒 Candidates by server hour',
    body: html`${hourColumns(
      hours.map(({ evals, cand, opened, blocked }) => ({
        tip: `${countText(evals)} evaluated, ${countText(cand)} candidates, ${countText(opened)} opened, ${countText(blocked)} blocked`,
        parts: [
          ['green', cand - opened, true],
          ['green', opened],
        ],
      })),
    )}<p class="log-note">${NOTE}</p>`,
  });
