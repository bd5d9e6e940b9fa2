/** Hands a preset to the Strategy Lab, which lays it over the forms of a Custom Build run. */
import { all } from '../../../base/dom';
import { DISTANCES } from '../../../ea_codegen/input_table';
import { SA } from '../../../report_analysis/state';
import { testedReport } from '../../../report_analysis/tested_inputs';
import { chooseEngine, workOnEngine } from '../../../strategy_lab/card/engine_choice';
import { pyeSetBannerRender } from '../../../strategy_lab/inputs/preset_banner';
import { cbImportSet, cbParseSetText } from '../../../strategy_lab/inputs/preset_overlay';
import { PYE } from '../../../strategy_lab/state';
import { inPips, isOfCustomBuild } from '../../report/own_distance';
import { SIM } from '../state';

/** Converts distances to the Lab's pips: another author's preset has them in the unit of his Expert Advisor. */
function inLabUnits<Row extends { input: string; value: unknown }>(row: Row): Row {
  if (typeof row.value !== 'number' || !DISTANCES.has(row.input)) return row;
  return { ...row, value: inPips(testedReport(), row.input, row.value, isOfCustomBuild()) ?? row.value };
}

export function simRunInLab(): void {
  if (!SIM.generatedMQL) {
    window.toast('Generate the .set first (✅ All “as traded” toggles → .set)', 'rd');
    return;
  }
  const imp = cbImportSet(cbParseSetText(SIM.generatedMQL));
  // The indicator settings of another author's Expert Advisor do not belong to the indicators of the forms.
  if (!isOfCustomBuild()) imp.rows = imp.rows.filter(({ path }) => !path.startsWith('indParams.'));
  const ofEngines = new Set(all('[data-eng-input]').map(({ dataset }) => dataset.engInput));
  const hits = imp.unmapped.filter(({ key }) => ofEngines.has(key)).length;
  const rows = imp.rows.length;
  if (!rows || hits > rows) {
    window.toast(
      hits
        ? `This .set is for an ENGINE build (${hits} Davoduzired Aderire inputs vs ${rows} Custom Build) — it cannot overlay a Custom-engine Lab run. Configure the Davoduzired Aderire page instead, or use “Load .set (overlay)” on the Lab page if you really mean to apply the ${rows} matching input(s).`
        : 'No Custom Build inputs found in this .set — nothing to overlay.',
      'rd',
    );
    return;
  }
  imp.rows = imp.rows.map(inLabUnits);
  const name = `${SA.summary.symbol || 'EA'}_SimOptimised (generated, not saved)`;
  PYE.setOverlay = { name, loaded_at: new Date().toISOString(), imp };
  pyeSetBannerRender();
  // No other engine follows an overlay.
  chooseEngine('custom');
  workOnEngine();
  window.showPage('anl-page-lab');
  window.toast(`🧪 ${rows} input(s) staged as a Lab overlay — pick price data and Run Backtest (custom engine).`, 'gr');
}
