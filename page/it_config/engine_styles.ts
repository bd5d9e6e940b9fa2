interface StyleRow {
  style: string;
  /** In the picker and in the head of a preset. */
  name: string;
  /** The words beside the number of inputs in the preview. */
  countLabel: string;
  /** Several strategies on one account: each has a magic number of its own, and the card tells when it was changed. */
  portfolio?: true;
  /** Whether the preset's head explains how lists are written. */
  listNote?: true;
  /** The last head line of a preset. The build service reads it: never change a letter. */
  mark?: string;
}

const ROWS = [
  { style: 'v3', name: 'Intelligent (v3)', countLabel: 'Intelligent v3', listNote: true },
  { style: 'v4', name: 'Multi-TF (v4)', countLabel: 'Multi-TF v4', listNote: true },
  { style: 'v5', name: 'VRAX (v5)', countLabel: 'VRAX (v5)', listNote: true, mark: '; Card: VRAX (v5) 5.32' },
  { style: 'v6p', name: 'v6-Multi-Strategy Engine', countLabel: 'v6-Multi-Strategy Engine', portfolio: true },
  {
    style: 'v7',
    name: 'v7-Multi-Portfolio Engine',
    countLabel: 'v7-Multi-Portfolio Engine',
    portfolio: true,
    mark: '; Card: Portfolio-8 (v7) 1.67',
  },
] as const satisfies readonly StyleRow[];

export type Style = (typeof ROWS)[number]['style'];

/** The five ready engines, in the order in which the page offers them. */
export const STYLES: readonly (StyleRow & { style: Style })[] = ROWS;

export const styleRow = (style: Style): StyleRow => STYLES.find((row) => row.style === style)!;
