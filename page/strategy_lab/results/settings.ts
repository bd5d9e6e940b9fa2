export type Setting = string | number | boolean | null;

/** A configuration as one record of dotted keys: `{ tf_rr: { M15: 3 } }` as `{ 'tf_rr.M15': 3 }`. Lists become JSON. */
export function flat(config: object | null | undefined, prefix = '', out: Record<string, Setting> = {}) {
  for (const [key, value] of Object.entries(config ?? {})) {
    const path = prefix + key;
    if (Array.isArray(value)) out[path] = JSON.stringify(value);
    else if (value !== null && typeof value === 'object') flat(value, `${path}.`, out);
    else out[path] = value;
  }
  return out;
}

export const sorted = (settings: Record<string, Setting>): [string, Setting][] =>
  Object.keys(settings)
    .sort()
    .map((key) => [key, settings[key]!]);
