/** What an input of an engine does, in which unit, and what moving it costs or gains. */
import { tipText } from '../../../tips/marked';
import { PORTFOLIO_TIPS } from './portfolio';
import { TREND_TIPS } from './trend';
import { VRAX_TIPS } from './vrax';

const TIPS: Record<string, string> = { ...PORTFOLIO_TIPS, ...TREND_TIPS, ...VRAX_TIPS };

const TIMEFRAME = /_(M5|M15|M30|H1|H4)$/;

/** An engine's books share tips: `Bk1_Sentrel_On` has that of `Sentrel_On`, `Inp_Trail_M5` that of `Inp_Trail_TF`. */
export function tipOf(name: string): string | undefined {
  const own = name.replace(/^Bk\d_/, '');
  const tip = TIPS[own] ?? TIPS[own.replace(TIMEFRAME, '_TF')]?.replace('{tf}', TIMEFRAME.exec(own)?.[1] ?? '');
  return tip && tipText(tip);
}
