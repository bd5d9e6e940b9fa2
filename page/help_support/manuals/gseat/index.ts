import { PRODUCT } from '../../../../bridge/product';
import { type ManualSet, numbered, tile } from '../set';

const CHAPTERS = numbered([
  ['gs-what', 'What Run 24/7 is', 3],
  ['gs-get', 'Get your seat', 3],
  ['gs-signin', 'Sign the seat in to your broker', 4],
  ['gs-engines', 'Attach your engines', 4],
  ['gs-watch', 'Watch it run', 3],
  ['gs-control', 'Start, stop, move or end the seat', 3],
  ['gs-safe', 'Your account and your password', 3],
  ['gs-trouble', 'Troubleshooting', 2],
]);

export const seatGuide: ManualSet = {
  id: 'gseat',
  label: 'Run 24/7',
  group: 'Run 24/7 Guide',
  title: 'Run 24/7 Guide',
  facts: [
    `Your engines trading day and night on ${PRODUCT.name}’s server, with your own broker account`,
    `${CHAPTERS.length} chapters`,
  ],
  tiles: [
    tile('🕓', 'What Run 24/7 Is', 'Your own MetaTrader 5 on our server', 'gs-what'),
    tile('➕', 'Get Your Seat', 'One click, or move it here', 'gs-get'),
    tile('🔑', 'Sign the Seat In', 'Account, server, password', 'gs-signin'),
    tile('📥', 'Attach Your Engines', 'From this computer or My builds', 'gs-engines'),
    tile('📈', 'Watch It Run', 'State, figures, Intelligence Logs', 'gs-watch'),
    tile('⏯', 'Start, Stop, Move or End', 'The controls of your seat', 'gs-control'),
    tile('🔒', 'Account and Password', 'What stays yours', 'gs-safe'),
    tile('❓', 'Troubleshooting', 'When something does not look right', 'gs-trouble'),
  ],
  pdf: { file: 'RO-Duvizarar_Run-24-7-Guide.pdf', label: 'Run 24/7 Guide' },
  chapters: CHAPTERS,
};
