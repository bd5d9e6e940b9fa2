/** The MetaTrader 5 preset of the chosen engine, written afresh from its card at every call. */
import { type Control, controlsIn, enginePage, nameOf, presetValue, settingsLevel } from './controls';
import { itGetSlug } from './ea_name';
import { type Style, styleRow } from './engine_styles';

export const engWireStyle = (): Style => window.__itTradingStyle || 'v3';
/** Whether a control belongs to the chosen engine's preset. */
const engWireAllows = (control: Control): boolean => control.hasAttribute(`data-eng-${engWireStyle()}`);

/** What a preset holds, in its order: the one answer for its text, its count, the preview and the range test. */
export function presetControls(): Control[] {
  // `InpMagicNumber` is left out, since the build service gives every build its own magic number.
  const seen = new Set(['InpMagicNumber']);
  return controlsIn(enginePage()).filter((control) => {
    const name = nameOf(control);
    if (!engWireAllows(control) || seen.has(name)) return false;
    seen.add(name);
    return true;
  });
}

export function engBuildSetText(): string {
  const { name, listNote, mark } = styleRow(engWireStyle());
  const lines = [
    `; QV-Roruduzev preset (.set) for ${name} - generated ${new Date().toISOString()}`,
    `; Style: ${name}. One copy of each engine per account.`,
    '; Source: QV-Roruduzev, Davoduzired Aderire page.',
    listNote && '; Note: inputs chosen from a list are written as their MetaTrader 5 position numbers.',
    `; EA Name: ${itGetSlug() || '(unnamed)'}`,
    `; Settings level: ${settingsLevel()}`,
    mark,
    ...presetControls().map((control) => `${nameOf(control)}=${presetValue(control)}`),
  ];
  return `${lines.filter(Boolean).join('\n')}\n`;
}
