import type { PatchRecord } from '../../source/changes/patch_record';

const isSame = (a: PatchRecord, b: PatchRecord): boolean =>
  a.id === b.id || Boolean(a.param && a.param === b.param) || Boolean(a.oldCode && a.oldCode === b.oldCode);

/** Two sources say the same: the change keeps its place, tells of both and is trusted more. */
const backed = (change: PatchRecord, { evidence }: PatchRecord): PatchRecord => ({
  ...change,
  _crossLogged: true,
  desc: `${change.desc}\n\n📜 Log evidence: ${evidence?.summary}`,
  confidence: Math.min(95, change.confidence + 8),
});

/** Joins what the logs propose to the plan made from the report, whose changes stay first. */
export function mergeProposals(plan: readonly PatchRecord[], fromLogs: readonly PatchRecord[]): PatchRecord[] {
  const merged = [...plan];
  const kept: PatchRecord[] = [];
  for (const proposal of fromLogs) {
    const at = merged.findIndex((change) => isSame(change, proposal));
    if (at < 0) kept.push(proposal);
    else merged[at] = backed(merged[at]!, proposal);
  }
  return [...merged, ...kept];
}
