import { byId } from '../base/dom';

/** The Lab's one line of text about what it does, or why it does not. */
export function showStatus(message: string, isError = false): void {
  const line = byId('pyeStatus');
  if (!line) return;
  line.textContent = message;
  line.title = message;
  line.classList.toggle('tone-red', isError);
}

/** Takes a message back, unless another one has taken its place. */
export function dropStatus(message: string): void {
  if (byId('pyeStatus')!.textContent === message) showStatus('');
}

/** What was wrong before is settled. */
export function dropRefusal(): void {
  if (byId('pyeStatus')!.classList.contains('tone-red')) showStatus('');
}

/** A remark below the price data; without a text it goes. `warns`: the user had better look at it. */
export function showHint(id: 'pyeDataHint' | 'pyeRangeHint' | 'pyeMarketHint', text = '', warns = false): void {
  const hint = byId(id)!;
  hint.textContent = text;
  hint.hidden = !text;
  hint.classList.toggle('tone-amber', warns);
}
