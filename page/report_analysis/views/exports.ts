import { chartImage } from '../../base/charts/chart';
import { dayStamp } from '../../base/format';
import { publish } from '../../base/publish';
import { saveFile } from '../../base/save_file';
import { advancedMetrics } from '../figures/advanced';
import { htmlReport } from '../pages/html_report';
import { testedSymbol } from '../pages/report_head';
import { SA } from '../state';

declare global {
  interface PageNames {
    downloadReport: () => void;
  }
}

async function downloadReport(): Promise<void> {
  const metrics = advancedMetrics(SA.trades, SA.summary.deposit);
  if (!metrics) {
    window.toast('Load a backtest report first', 'rd');
    return;
  }
  const text = htmlReport(SA, metrics, (chart) => {
    try {
      return chartImage(chart);
    } catch (error) {
      console.error(`${chart}:`, error);
      return null;
    }
  });
  const symbol = (testedSymbol(SA.summary) || 'backtest').replace(/[^a-z0-9]/gi, '_');
  const day = dayStamp();
  const saved = await saveFile(`${symbol}_report_${day}.html`, new Blob([text], { type: 'text/html' }));
  if (saved) window.toast('📄 Report downloaded', 'gr');
}

export const startExports = (): void => publish({ downloadReport });
