import { all, setMarkup } from '../../base/dom';
import { html } from '../../base/html';
import { reportLine } from '../pages/report_head';
import { followAnalysis, SA } from '../state';

const fillLines = (markup = html``) => {
  for (const line of all('.report-line')) setMarkup(line, markup);
};

export const startReportHeads = (): void =>
  followAnalysis('report head', {
    draw() {
      fillLines(reportLine(SA));
      for (const page of all('.about-report')) page.classList.toggle('no-trades', !SA.trades.length);
    },
    clear: () => fillLines(),
  });
