import { isTooLong, TOO_LONG } from '../reading/read';
import { viewOf } from '../reading/view_of';

const HANDLER =
  /\bOn(?:Init|Deinit|Tick|Start|Calculate|Timer|Trade|TradeTransaction|BookEvent|ChartEvent|Tester\w*)\s*\(/;
const INCLUDE = /^[ \t]*#[ \t]*include\b/m;

/** Why a text is no MQL5 at all, like a report or a table. Only damaged files and programs have signs of zero. */
export function whyNoCode(text: string): string | undefined {
  if (isTooLong(text)) return TOO_LONG;
  if (text.includes('\0')) return 'This is no MQL5 source: the file is damaged, or no text';
  const { code, inputs, bodies } = viewOf(text);
  const isCode = HANDLER.test(code) || INCLUDE.test(code) || inputs.length > 0 || bodies.size > 0;
  return isCode ? undefined : 'This is no MQL5 source: it has neither functions nor inputs';
}

/** Why a text cannot be the source of a whole program. Its handlers may stand in an included file. */
export function whyNoProgram(text: string): string | undefined {
  const reason = whyNoCode(text);
  if (reason) return reason;
  const { code } = viewOf(text);
  const isProgram = HANDLER.test(code) || INCLUDE.test(code);
  return isProgram ? undefined : 'This is no Expert Advisor: it has neither OnTick() nor another such function';
}
