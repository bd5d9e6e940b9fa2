export interface Video {
  id: string;
  /** In MB, as the user reads it. */
  size?: string;
  title: string;
}

/** The walkthrough of each section. */
export const VIDEO: Record<string, Video> = {
  welcome: { id: 'quick-tour', size: '2.6', title: 'QV-Roruduzev — Quick Tour' },
  custom: { id: 'custom-build', size: '3.5', title: 'Roruduzev — Custom Build' },
  analyser: { id: 'analyser', size: '3.0', title: 'The Analyser' },
  lab: { id: 'strategy-lab', size: '3.4', title: 'The Strategy Lab' },
};

/** The engines share no configuration surface, so each has a walkthrough of its own. */
export const ENGINES: (Video & { engine: string; line: string })[] = [
  {
    engine: 'v3',
    id: 'intelligent-trading-v3',
    size: '3.4',
    title: 'Engine v3 — Intelligent',
    line: 'Five timeframes, confluence scoring and DOv3 trade management.',
  },
  {
    engine: 'v4',
    id: 'intelligent-trading-v4',
    size: '3.5',
    title: 'Engine v4 — VQM2',
    line: 'Per-timeframe archetypes, veto gates and its own MTF switches.',
  },
  {
    engine: 'v5',
    id: 'intelligent-trading-v5',
    size: '3.2',
    title: 'Engine v5 — VRAX',
    line: 'The scalper. Its own compact card; shares nothing with v3 or v4.',
  },
  {
    engine: 'v6',
    id: 'intelligent-trading-v6',
    size: '3.6',
    title: 'Engine v6 — Multi-Strategy',
    line: 'Four validated books on one account, each with its own risk share and its own governor.',
  },
  {
    engine: 'v7',
    id: 'intelligent-trading-v7',
    size: '2.9',
    title: 'Engine v7 — Multi-Portfolio',
    line: 'Eight validated books — long and short — on one account. Contains the v6 four.',
  },
];

export const sizeOf = ({ size = '2' }: Video): string => `${size} MB`;
