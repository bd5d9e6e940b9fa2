import { all } from '../../base/dom';
import { CB_INPUTS } from '../../ea_codegen/input_table';
import { isLabRun } from '../../report_analysis/lab_run';
import { SA } from '../../report_analysis/state';
import { isMqlName } from '../../strategy/mql_pattern';

type ReportKind = 'engine' | 'custom' | 'other';

const FEWEST = 5;

/** Whose report is on display: its inputs tell. Nothing is written for an engine, which is tested as a set. */
export function reportKind(): ReportKind {
  if (isLabRun(SA.settings)) return SA.settings.Engine === 'custom' ? 'custom' : 'engine';
  const names = Object.keys(SA.settings).filter(isMqlName);
  const ofCustomBuild = new Set(CB_INPUTS.map(({ input }) => input));
  const ofEngines = new Set(all('[data-eng-input]').map(({ dataset }) => dataset.engInput));
  const custom = names.filter((name) => ofCustomBuild.has(name)).length;
  const engine = names.filter((name) => !ofCustomBuild.has(name) && ofEngines.has(name)).length;
  if (engine >= FEWEST && engine > custom) return 'engine';
  return custom >= FEWEST ? 'custom' : 'other';
}
