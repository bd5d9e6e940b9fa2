/** A distance in pips, as an Expert Advisor's own input counts it. */
import { isULVRGeneratedCode } from '../../mql_tools/source/findings/own_source';
import { isConfirmed } from '../../mql_tools/state';
import { asDistance, asInput } from '../../report_analysis/figures/distance_step';
import { hasCustomBuildInputs } from '../../report_analysis/has_custom_build_inputs';
import { SA } from '../../report_analysis/state';
import type { Analysis } from '../../report_analysis/types';
import { pipOf } from './price_units';

type Report = Pick<Analysis, 'trades' | 'summary' | 'settings'>;

/** Whether the backtest on display is that of a Custom Build. Its source knows best, where the trader has given it. */
export const isOfCustomBuild = (): boolean =>
  isConfirmed() ? isULVRGeneratedCode(SA.mqlSource) : hasCustomBuildInputs(SA.settings);

/** A distance in pips as an input's value, or why the input is left alone. */
export function ownDistance(
  report: Report,
  name: string,
  pips: number,
  isOurs: boolean,
): { value: string; unfit?: undefined } | { value?: undefined; unfit: string } {
  const { value, unfit } = isOurs ? { value: pips } : asInput(report, name, pips * pipOf(report));
  return value === undefined ? { unfit: unfit! } : { value: String(value) };
}

/** An input's value in pips; nothing where its unit is not known. */
export function inPips(report: Report, name: string, value: number, isOurs: boolean): number | undefined {
  const distance = isOurs ? undefined : asDistance(report, name, value);
  return isOurs ? value : distance && Number((distance / pipOf(report)).toPrecision(4));
}
