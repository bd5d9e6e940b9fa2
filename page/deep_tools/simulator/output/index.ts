/** The preset for the backtest's Expert Advisor, and a copy of its source, as the toggles say. */

import { showSource } from '../../../base/code';
import { copyText } from '../../../base/copy_text';
import { byId, fill } from '../../../base/dom';
import { dayStamp, several } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { publish } from '../../../base/publish';
import { saveFile } from '../../../base/save_file';
import { SHOWN_ONLY } from '../../../ea_codegen/mql';
import { saveChanged } from '../../../mql_tools/save_changed';
import { type OtherStart, otherStarts } from '../../../mql_tools/source/findings/tested_values';
import { SourceView } from '../../../mql_tools/source/reading/view';
import { viewOf } from '../../../mql_tools/source/reading/view_of';
import { mismatchText, sourceNotice } from '../../../mql_tools/source_remarks';
import { isConfirmed } from '../../../mql_tools/state';
import { SA } from '../../../report_analysis/state';
import { testedReport } from '../../../report_analysis/tested_inputs';
import { isOfCustomBuild, ownDistance } from '../../report/own_distance';
import { saysPercent } from '../../source/refusal';
import { readToggles } from '../controls';
import { simulatedSource } from '../patched_source';
import { applyAsTraded, showContent, showEngineGate, showOutdated } from '../screen';
import { saysLong } from '../side';
import { SIM } from '../state';
import { activeToggles, settingsOf, type ToggleRow } from '../toggles';
import type { SimulatedSource, Toggles } from '../types';
import { outputSummary } from './card';
import type { OwnInputs } from './changes';
import { simRunInLab } from './lab';
import { type Preset, preset } from './preset';

declare global {
  interface PageNames {
    /** Writes the preset from the toggles that are on; `all` switches on those that are "as traded" first. */
    simGenerateSet: (all: boolean) => void;
    simDownloadSetFile: () => void;
    simDownloadMQL: () => void;
    simCopyMQL: () => void;
    simRunInLab: () => void;
  }
}

const refuse = (why: string): undefined => void window.toast(why, 'rd');

const plainSymbol = (): string => (SA.summary.symbol ?? '').replace(/[^A-Za-z0-9]/g, '') || 'EA';

function ownInputs(): OwnInputs {
  const source = isConfirmed() ? viewOf(SA.mqlSource) : undefined;
  const report = testedReport();
  const isOurs = isOfCustomBuild();
  const captionOf = (name: string) => source?.input(name)?.caption ?? '';
  return {
    settings: report.settings,
    written: (name: string) => source?.input(name)?.value ?? '',
    isPercent: (name: string) => saysPercent(captionOf(name)),
    isShownOnly: (name: string) => captionOf(name).endsWith(SHOWN_ONLY),
    saysLong: (name: string) => source !== undefined && saysLong(source, name),
    distance: (name: string, pips: number) => ownDistance(report, name, pips, isOurs),
  };
}

/** Whether a value is wrongly below 0, where it would switch its input off. Losses may be typed that way. */
const isBelowZero = ({ key }: ToggleRow, toggles: Toggles): boolean =>
  key !== 'daily' &&
  key !== 'maxloss' &&
  Object.values(toggles[key]).some((value) => typeof value === 'number' && value < 0);

/** The chosen toggles, or nothing when there is no preset to write; the trader hears why. */
function chosenToggles(all: boolean): Toggles | undefined {
  if (!SA.trades.length) return refuse('Load a report first');
  if (showEngineGate())
    return refuse(
      'This report comes from an Davoduzired Aderire engine — its settings are changed on the Davoduzired Aderire page, so no .set is produced here.',
    );
  if (all) applyAsTraded();
  showContent();
  const toggles = readToggles();
  const active = activeToggles(toggles);
  if (!active.length) return refuse('Enable at least one optimisation toggle first');
  const impossible = active.find((toggle) => isBelowZero(toggle, toggles));
  return impossible ? refuse(`${impossible.title}: enter a value above 0`) : toggles;
}

function showOutput(): void {
  const card = byId('sim-mql-output')!;
  card.hidden = false;
  card.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

/** Shows the messages one after the other, since they share their place on the page. */
function tellWritten({ written, notApplied, absent }: Preset): void {
  const changes = `${several(written, 'change')} written${notApplied ? `, ${notApplied} not applied` : ''}`;
  const [mark, tone] = written ? ['✅', 'gr'] : ['⚠', 'rd'];
  window.toast(`${mark} ${changes} — .set saved to your Downloads folder`, tone);
  const names = absent.map(({ name }) => name).join(', ');
  if (names)
    setTimeout(
      () => window.toast(`⚠ ${absent.length} change(s) not applied — this EA has no ${names} input`, 'rd'),
      1200,
    );
  setTimeout(
    () => window.toast('Load this .set file in MT5 Strategy Tester → Expert Properties → Inputs → Load', 'gr'),
    2500,
  );
}

const whatChanged = ({ values, hasGuards }: SimulatedSource): string =>
  [values > 0 && 'Parameters Patched', hasGuards && 'Guards Added'].filter(Boolean).join(' and ');

const titleOf = (changed: string, isMismatch: boolean): string =>
  changed
    ? `${isMismatch ? '⚠' : '✅'} Optimised MQL5 — Original Source with ${changed}`
    : 'Original Source — Nothing Changed';

/** Inputs that the toggles changed in the source alone. The preset has them as they were tested. */
function onlyInSource(patched: string, { changes }: Preset): OtherStart[] {
  const inPreset = changes.flatMap(({ isWritten, inputs }) => (isWritten ? inputs.map(({ name }) => name) : []));
  const [before, after] = [viewOf(SA.mqlSource), new SourceView(patched)];
  return otherStarts(after, patched, testedReport().settings).filter(
    ({ name }) => !inPreset.includes(name) && before.input(name)?.value !== after.input(name)?.value,
  );
}

function withPreset(patched: string, written: Preset): Html {
  const again = onlyInSource(patched, written).map(({ name, start }) => `${name} ${start}`);
  return html`Load the .set with it: it holds the tested inputs${again.length > 0 && `. Then set again what only the source changes: ${again.join(', ')}`}`;
}

/** The source that was there when the files were written. */
let writtenFor = '';

async function simGenerateSet(all: boolean): Promise<void> {
  const toggles = chosenToggles(all);
  if (!toggles) return;
  const written = preset(toggles, ownInputs(), SA.summary.symbol, new Date());
  const stats = SIM.statsLeft;
  const source = isConfirmed() ? simulatedSource(SA.mqlSource, toggles, stats) : undefined;
  Object.assign(SIM, {
    generatedMQL: written.text,
    patchedSource: source?.text ?? '',
    writtenWith: settingsOf(toggles),
  });
  showOutdated(toggles);
  writtenFor = SA.mqlSource;
  showSource('sim-mql-code', source?.text || written.text);
  const remark = source ? sourceNotice(SA.mqlSource, source.text, () => withPreset(source.text, written)) : html``;
  fill('sim-mql-summary', outputSummary(written, source, stats, remark));
  const changed = source ? whatChanged(source) : '';
  const isMismatch = source !== undefined && mismatchText(SA.mqlSource) !== undefined;
  const ready = `${written.written ? '✅' : '⚠'} .set ready — parameters for MT5 Strategy Tester`;
  fill('sim-out-title', html`${source ? titleOf(changed, isMismatch) : ready}`);
  byId('sim-src-btns')!.hidden = !source;
  byId('sim-download')!.classList.toggle('primary', changed !== '' && !isMismatch);
  showOutput();
  if (await saveFile(presetName(), SIM.generatedMQL)) tellWritten(written);
}

const presetName = (): string => `${plainSymbol()}_SimOptimised_${dayStamp()}.set`;

function simDownloadSetFile(): void {
  if (!SIM.generatedMQL) return;
  const name = presetName();
  void saveFile(name, SIM.generatedMQL);
  window.toast(`⬇ Downloading ${name} — load in MT5 Expert Properties → Inputs → Load`, 'gr');
}

function simDownloadMQL(): void {
  if (!SIM.patchedSource) return;
  const base = SA.mqlFileName.replace(/\.(mq5|mql5?)$/i, '') || `${plainSymbol()}_Optimised`;
  const name = `${base}_SimOptimised_${dayStamp()}.mq5`;
  void saveChanged(name, SIM.patchedSource, SA.mqlSource);
  window.toast(`⬇ Downloading ${name}`, 'gr');
}

async function simCopyMQL(): Promise<void> {
  const text = SIM.patchedSource || SIM.generatedMQL;
  if (!text) refuse('No optimised code to copy yet');
  else if (await copyText(text)) window.toast('Optimised MQL5 copied to clipboard', 'gr');
  else refuse('Copy failed - clipboard unavailable');
}

/** Forgets the written source, which belongs to another report or to toggles that were reset. */
export function clearOutput(): void {
  Object.assign(SIM, { generatedMQL: '', patchedSource: '' });
  byId('sim-mql-output')!.hidden = true;
}

/** Without this, the file of one Expert Advisor would be saved under the name of another. */
export function clearOutputOfOtherSource(): void {
  if (writtenFor !== SA.mqlSource) clearOutput();
}

export const startOutput = (): void =>
  publish({ simGenerateSet, simDownloadSetFile, simDownloadMQL, simCopyMQL, simRunInLab });
