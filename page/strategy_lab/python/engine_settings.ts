/** What the engines themselves say of their parameters. */
import type { Params } from '../request';
import { PYE } from '../state';

const ask = async (question: string) =>
  JSON.parse(
    String(await PYE.runtime!.runPython(`import json; from py_engine import engines; json.dumps(${question})`)),
  );

/** What an engine's runs can set; none if that is anything. */
export const namesOf = (engine: string): Promise<string[]> => ask(`engines.ENGINE_VERSIONS['${engine}'].settings()`);

/** What it works with where a run says nothing. */
export const defaultsOf = (engine: string): Promise<Params> => ask(`engines.defaults_of('${engine}')`);
