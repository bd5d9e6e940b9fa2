import type { Tone } from '../../base/components';
import { isKnown, type Settings } from './settings';

export interface Verdict {
  label: string;
  tone: Tone;
  warnings: string[];
  errors: string[];
}

export function judge(s: Settings): Verdict {
  const errors = [
    !isKnown(s.symbol) && 'Symbol not detected in code',
    !isKnown(s.lot) && 'Lot size not detected',
  ].filter((text) => text !== false);
  const warnings = [
    !s.indicators.length && 'No indicators detected — EA may use AI-only logic',
    !s.drawdown && !s.dailyLoss && 'No risk protection enabled — consider enabling Drawdown or Daily Loss limits',
    s.buySL === '0' && s.sellSL === '0' && 'No Stop Loss set for BUY or SELL trades',
    s.grid && !s.buyTiers.length && !s.sellTiers.length && 'Grid Trading enabled but no active tiers detected',
  ].filter((text) => text !== false);
  return { ...rate(errors.length, warnings.length), warnings, errors };
}

function rate(errors: number, warnings: number): Pick<Verdict, 'label' | 'tone'> {
  if (errors) return { label: 'Has Issues', tone: 'red' };
  if (warnings > 2) return { label: 'Review Needed', tone: 'amber' };
  return { label: warnings ? 'Good' : 'All Clear ✓', tone: 'green' };
}
