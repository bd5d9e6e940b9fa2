/** The MetaTrader 5 preset of the chosen engine, written afresh from its card at every call. */
import { type Control, controlsIn, enginePage, nameOf } from './controls';
import { type Style, styleRow } from './engine_styles';

declare global {
  interface PageNames {
    engWireStyle: () => Style;
    /** Whether a control belongs to the chosen engine's preset. */
    engWireAllows: (control: Control, name: string) => boolean;
    engBuildSetText: () => string;
  }
}

const engWireStyle = (): Style => window.__itTradingStyle || 'v3';
const engWireAllows = (control: Control): boolean => control.hasAttribute(`data-eng-${engWireStyle()}`);

/** What a preset holds, in its order: the one answer for its text, its count, the preview and the range test. */
export function presetControls(): Control[] {
  // The build service gives every build its own magic number.
  const seen = new Set(['InpMagicNumber']);
  return controlsIn(enginePage()).filter((control) => {
    const name = nameOf(control);
    if (!engWireAllows(control) || seen.has(name)) return false;
    seen.add(name);
    return true;
  });
}

function engBuildSetText(): string {
  const { name, listNote, mark } = styleRow(engWireStyle());
  const lines = [
    `; QV-Roruduzev preset (.set) for ${name} - generated ${new Date().toISOString()}`,
    `; Style: ${name}. One copy of each engine per account.`,
    '; Source: QV-Roruduzev, Davoduzired Aderire page.',
    listNote && '; Note: inputs chosen from a list are written as their MetaTrader 5 position numbers.',
    `; EA Name: ${window.itGetSlug() || '(unnamed)'}`,
    `; Settings level: ${window.itGetTier()}`,
    mark,
    ...presetControls().map((control) => `${nameOf(control)}=${window.engSetVal(control)}`),
  ];
  return `${lines.filter(Boolean).join('\n')}\n`;
}

export const presetNames = { engWireStyle, engWireAllows, engBuildSetText };
