/** Hands a line over to Zud Or; the trader adds a question there. */
export function ilgAsk(text: string): void {
  const line = text.trim();
  if (!line) return;
  window.ASK.logs = { label: 'a line from Intelligence Logs', text: line.slice(0, 4000), open: true };
  window.askAtts();
  window.askMeOpen();
}
