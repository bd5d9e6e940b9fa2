/** The Feature Guide of each ready engine, and its card on the Davoduzired Aderire page. */
import type { Style } from '../../it_config/engine_styles';

interface EngineGuide {
  name: string;
  /** Below `assets/engine-guides`. */
  file: string;
  pages: number;
  /** What the engine is and what its guide covers. No results: they depend on broker, account and time. */
  blurb: string;
}

export const ENGINE_GUIDES: Record<Style, EngineGuide> = {
  v3: {
    name: 'Intelligent (v3)',
    file: 'QV-Engine-v3-Intelligent_Feature-Guide.pdf',
    pages: 5,
    blurb:
      'A trend follower over five timeframes: it enters when the short and the long ones agree. The guide tells which instruments suit it, how it enters and exits, how it sizes trades and protects the account, and what it needs from your broker.',
  },
  v4: {
    name: 'Multi-TF (v4)',
    file: 'QV-Engine-v4-Multi-TF_Feature-Guide.pdf',
    pages: 5,
    blurb:
      'One strategy for each timeframe, each behind entry gates of its own. The guide explains why most of its trades win a little and the others lose a whole stop, what that does to the equity curve, and how to test it yourself.',
  },
  v5: {
    name: 'VRAX (v5)',
    file: 'QV-Engine-v5-VRAX_Feature-Guide.pdf',
    pages: 7,
    blurb:
      'A gold scalper. The guide covers its stop, second entry, add-on, early exit and lot governor, the account, broker and always-on terminal that it needs, and how to test it on your broker’s ticks.',
  },
  v6p: {
    name: 'v6-Multi-Strategy Engine',
    file: 'QV-Engine-v6-Multi-Strategy_Feature-Guide.pdf',
    pages: 9,
    blurb:
      'Nine strategies on one gold account: short-term buyers, sell mirrors that trade only in a 4-hour downtrend, and slower swing strategies, all under one drawdown floor. The guide covers each of them and how to test the whole.',
  },
  v7: {
    name: 'v7-Multi-Portfolio Engine',
    file: 'QV-Engine-v7-Multi-Portfolio_Feature-Guide.pdf',
    pages: 9,
    blurb:
      'Eight short-term and three swing strategies on one account; the 4-hour trend chooses the side. The guide covers their governors, early exit and take-profit, the spread guard, the account’s drawdown guard, and how to test them.',
  },
};
