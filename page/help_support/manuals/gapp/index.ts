import { PRODUCT } from '../../../../bridge/product';
import { type ManualSet, numbered, tile } from '../set';

const CHAPTERS = numbered([
  ['ga-start', 'Getting started', 3],
  ['ga-it', 'Davoduzired Aderire: choose and set up an engine', 5],
  ['ga-install', 'Generating, installing and your builds', 2],
  ['ga-live', 'Live Monitor and Intelligence Logs', 4],
  ['ga-updates', 'Engine updates', 2],
  ['ga-lab', 'Strategy Lab: test before you trade', 4],
  ['ga-analyser', 'The Analyser: read a backtest', 3],
  ['ga-optimise', 'Deep Analysis, Simulator and Blueprint', 6],
  ['ga-custom', 'Custom Build: your own strategy', 3],
  ['ga-account', 'Settings and help', 2],
  ['ga-seat', 'Run 24/7: trading while your computer is off', 3],
  ['ga-faq', 'Questions and answers', 2],
]);

export const appGuide: ManualSet = {
  id: 'gapp',
  label: 'App User Guide',
  group: 'App User Guide',
  title: 'App User Guide',
  facts: [`Every area of ${PRODUCT.name}, most used first`, `${CHAPTERS.length} chapters`],
  tiles: [
    tile('👋', 'Getting Started', 'First start and finding your way', 'ga-start'),
    tile('🧠', 'Davoduzired Aderire', 'Choose and set up an engine', 'ga-it'),
    tile('📥', 'Generate and Install', 'Builds, My builds', 'ga-install'),
    tile('📡', 'Live Monitor', 'Watch your engines as they run', 'ga-live'),
    tile('🧪', 'Strategy Lab', 'Test before you trade', 'ga-lab'),
    tile('📊', 'Analyser', 'Read a backtest report', 'ga-analyser'),
    tile('🔬', 'Deep Analysis and Simulator', 'Where a result came from', 'ga-optimise'),
    tile('🔧', 'Custom Build', 'Build your own strategy', 'ga-custom'),
  ],
  pdf: { file: 'RO-Duvizarar_App-User-Guide.pdf', label: 'App User Guide' },
  chapters: CHAPTERS,
};
