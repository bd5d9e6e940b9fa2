import { PRODUCT } from '../../../../bridge/product';
import { INDICATORS } from '../../../strategy/indicators';
import { type Chapter, type ManualSet, tile } from '../set';

/** `6-risk-management.md` */
const fileName = (number: string, title: string): string =>
  `${number}-${title.toLowerCase().replace(/[^a-z0-9]+/g, '-')}`.replace(/-$/, '');

const chapter = (
  number: string,
  title: string,
  indexed: number,
  sections: readonly string[],
  more: Pick<Chapter, 'listed'> = {},
): Chapter => ({ id: `help-sec-${number}`, number, title, indexed, sections, file: fileName(number, title), ...more });

const CHAPTERS: Chapter[] = [
  chapter('1', 'Introduction', 4, [
    'What is QV-Roruduzev?',
    'What Can You Build?',
    'Product Architecture',
    'Workflow Overview',
  ]),
  chapter('2', 'Interface & Navigation', 4, [
    'Layout',
    'Sidebar Navigation Groups',
    'Right Panel — Quick Actions',
    'Top Bar Controls',
  ]),
  chapter('3', 'Basic Parameters', 2, ['Core Settings', 'Take Profit & Stop Loss']),
  chapter('4', 'Indicators', 3, ['Available Indicators', 'Indicator Parameters', 'Candle Filter']),
  chapter('4b', 'Custom Indicators', 1, [
    'Purpose',
    'Prerequisite',
    'Two Ways to Configure',
    'Field Reference',
    'Notes',
  ]),
  chapter('5', 'Entry & Exit Conditions', 4, [
    'Condition Builder Logic',
    'Adding Conditions',
    'Condition Types by Indicator Category',
    'Hierarchy of Conditions',
  ]),
  chapter('5b', 'Advanced Entry & Exit Conditions', 1, [
    'What They Are For',
    'Extreme Departure',
    'Delta vs X',
    'Transition Travel',
    'Notes',
  ]),
  chapter('5c', 'IE Data Compartment', 1, [
    'Overview',
    'Compartment Read',
    'Slot — Relative Timeframe',
    'Direction',
    'Guidance',
  ]),
  chapter('6', 'Risk Management', 4, [
    'Max Equity Drawdown',
    'Max Daily Loss',
    'Additional Protections',
    'Position Limits',
  ]),
  chapter('7', 'Position & Grid Trading', 3, [
    'Overview',
    'Dynamic Row System',
    'Row Fields',
    'TP1% / TP2% Partial Close System',
    'First Trade vs Grid Trades — TP/SL Independence',
    'Spacing Method',
    'Grid Interaction with Other Features',
  ]),
  chapter('8', 'Auto Hedging', 4, [
    'What is Auto Hedging?',
    'Hedging Methods',
    'BUY and SELL Hedge Sections',
    'Loss Calculation Mode',
    'Hedge Size (% of Lot)',
    'Trigger Loss ($)',
    'Hedge Exit Strategy',
    'Important Notes',
  ]),
  chapter('9', 'Virar Intelligence', 7, [
    'Overview',
    'Core AI Parameters',
    'Confidence Score Components',
    'Confidence Trading Modes',
    'Price Distance Analysis',
    'Custom AI Conditions',
    'Session-Open Protection',
  ]),
  chapter('10', 'Time Filters', 4, ['Session Filters', 'Custom Time Windows', 'News Filter', 'Friday Close']),
  chapter('11', 'Candle Filters', 4, [
    'Overview',
    'Price Points',
    'Entry Timing Strategy',
    'Comprehensive Candle Monitoring',
  ]),
  chapter(
    '12',
    'Code Analyser & Parameter Patch',
    4,
    [
      'Purpose',
      'Code Sources',
      'Analysis Report',
      'Edit & Patch Parameters',
      'Surgical Replacement — How It Works',
      'Preview Changes',
      'Download Patched .mq5',
      'Export Analysis Report',
    ],
    { listed: 'Code Analyser & Patch' },
  ),
  chapter('15', 'Template Library', 3, ['Overview', 'Categories', 'Using a Snippet', 'Cautions']),
  chapter('16', 'Manual MQL5 Code Injection', 2, ['Purpose', 'Injection Points']),
  chapter('17', 'Generating & Deploying Your EA', 5, [
    'Generate EA',
    'Building and Installing',
    'Attaching to a Chart',
    'Demo Account Testing',
    'Saving & Reloading Configurations',
  ]),
  chapter('18', 'Feature Hierarchy & Interaction Guide', 2, ['Feature Priority Order', 'Feature Compatibility Matrix']),
  chapter('19', 'Troubleshooting & FAQ', 2, ['Common Build Errors', 'Frequently Asked Questions']),
  chapter('20', 'Strategy Flow Diagram', 5, [
    'Overview',
    'Flowchart Nodes',
    'Node States',
    'Click-to-Navigate',
    'Auto-Refresh & Reset',
  ]),
];

/** The Custom Build manual. */
export const generator: ManualSet = {
  id: 'generator',
  label: 'Custom',
  group: 'Introduction & Setup',
  title: `${PRODUCT.name} — User Manual`,
  facts: [
    `Version ${PRODUCT.version}`,
    `${INDICATORS.length} built-in indicators`,
    `${CHAPTERS.length} chapters`,
    `${CHAPTERS.reduce((sum, { sections }) => sum + (sections as string[]).length, 0)} sections`,
  ],
  tiles: [
    tile('🚀', 'Getting Started', 'Introduction, workflow, and product overview', 'help-sec-1'),
    tile('⚡', 'Entry & Exit Conditions', 'Build trade triggers with AND/OR logic', 'help-sec-5'),
    tile('🤖', 'Virar Intelligence', 'Confidence scoring, trading modes, and what your EA sends', 'help-sec-9'),
    tile('🔧', 'Troubleshooting', 'Errors, FAQ, and common issues', 'help-sec-19'),
  ],
  pdf: { file: 'RO-Duvizarar_Custom-Build_Manual.pdf', label: 'Custom Build Manual' },
  chapters: [
    ...CHAPTERS,
    { id: 'help-glossary', number: 'G', title: 'Glossary', sections: 0, file: 'glossary' },
    { id: 'help-disclaimer', number: '⚖', title: 'Disclaimers', sections: 0, file: 'disclaimers' },
  ],
};
