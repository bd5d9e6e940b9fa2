/**
 * The rows of a list in the groups that AND joins; OR stands between the groups, since AND binds before it. A row that
 * says END counts as AND when others follow it.
 */
export function joinedByAnd<Row>(rows: readonly Row[], isOr: (row: Row) => boolean): Row[][] {
  const groups: Row[][] = [];
  for (const [index, row] of rows.entries()) {
    if (index === 0 || isOr(rows[index - 1]!)) groups.push([row]);
    else groups.at(-1)!.push(row);
  }
  return groups;
}
