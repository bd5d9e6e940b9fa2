/** What an engine knows: the names that Optimise could have used stand below the field that they belong in. */
import { notice } from '../../base/components';
import { fill } from '../../base/dom';
import { html } from '../../base/html';
import { type Params, SweepFault } from '../request';
import { PYE } from '../state';

const ask = async (question: string) =>
  JSON.parse(
    String(await PYE.runtime!.runPython(`import json; from py_engine import engines; json.dumps(${question})`)),
  );

/** What an engine's runs can set; none if that is anything. */
export const namesOf = (engine: string): Promise<string[]> => ask(`engines.ENGINE_VERSIONS['${engine}'].settings()`);

/** What it works with where a run says nothing. */
export const defaultsOf = (engine: string): Promise<Params> => ask(`engines.defaults_of('${engine}')`);

/** Any other error takes the list away. */
export function listNames(error?: unknown): void {
  const { engine, names } = error instanceof SweepFault ? error : { engine: '', names: [] };
  const list = html`<p>${engine} takes these names:</p><code>${names.join(', ')}</code>`;
  fill('pyeNames', html`${names.length > 0 && notice(list, 'grey', { class: 'lab-names' })}`);
}
