import { type ManualSet, numbered, tile } from '../set';

const CHAPTERS = numbered([
  ['gi-overview', 'At a glance: from engine to live chart', 3],
  ['gi-before', 'Before you start', 2],
  ['gi-generate', 'Choose and generate your engine', 3],
  ['gi-install', 'Install it into MetaTrader 5', 4],
  ['gi-attach', 'Put the engine on a chart', 3],
  ['gi-check', 'Check that it is running', 3],
  ['gi-bg', 'The App in the background', 2],
  ['gi-updates', 'Engine updates', 4],
  ['gi-slots', 'Your builds and trading accounts', 3],
  ['gi-trouble', 'Troubleshooting', 2],
  ['gi-manual', 'Appendix: installing by hand', 2, { prefix: 'A' }],
]);

export const installationGuide: ManualSet = {
  id: 'ginstall',
  label: 'Installation',
  group: 'Engine Installation Guide',
  title: 'Engine Installation Guide',
  facts: ['From the App to a running engine in MetaTrader 5', 'step by step', `${CHAPTERS.length} chapters`],
  tiles: [
    tile('🚀', 'At a Glance', 'The whole journey in six steps', 'gi-overview'),
    tile('✅', 'Before You Start', 'Algo Trading and a live connection', 'gi-before'),
    tile('📥', 'Install into MetaTrader 5', 'One click from the App', 'gi-install'),
    tile('📈', 'Put It on a Chart', 'Refresh, template, done', 'gi-attach'),
    tile('🔎', 'Check It Is Running', 'The Experts tab and the Live Monitor', 'gi-check'),
    tile('🔄', 'Engine Updates', 'How new releases arrive', 'gi-updates'),
    tile('🔐', 'Builds and Accounts', 'A lost file, several engines', 'gi-slots'),
    tile('❓', 'Troubleshooting', 'When something does not look right', 'gi-trouble'),
  ],
  pdf: { file: 'RO-Duvizarar_Engine-Installation-Guide.pdf', label: 'Engine Installation Guide' },
  chapters: CHAPTERS,
};
