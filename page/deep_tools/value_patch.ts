import type { PatchRecord } from '../mql_tools/source/changes/patch_record';

/** Another value that the Blueprint suggests for an input. */
export interface BlueprintPatch {
  priority: 'h' | 'm' | 'l';
  cat: string;
  title: string;
  why: string;
  param: string;
  from: string | number;
  to: string | number;
  /** `to` as MQL5. */
  value: string;
  /** What the card and the text show: the declaration without its type, or advice in a comment. */
  code: string;
  source?: PatchRecord['source'];
  _crossLogged?: boolean;
  patch_type?: PatchRecord['patch_type'];
  confidence?: number;
}
