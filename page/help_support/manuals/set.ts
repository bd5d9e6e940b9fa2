/** What a manual consists of besides its prose. */
export type SetId = 'generator' | 'it' | 'analyser' | 'ginstall' | 'gapp' | 'gseat';

export interface Chapter {
  /** The id of its element in the page, and the name of its file where `file` gives no other. */
  id: string;
  title: string;
  /** Its number, or the sign in the place of one. */
  number: string;
  /** The titles of its sub-sections, where they are settled, else how many there are. 0: one without a heading. */
  sections: readonly string[] | number;
  file?: string;
  /** What the contents list calls it, where that is another name. */
  listed?: string;
  /** How many of its first sub-sections the search of the Custom Build manual finds. */
  indexed?: number;
  /** What the numbers of its sub-sections begin with, if not the chapter's number: "A" for "A.1". */
  prefix?: string;
}

interface Tile {
  icon: string;
  title: string;
  text: string;
  /** Id of a chapter of the same manual. */
  leadsTo: string;
}

export interface ManualSet {
  id: SetId;
  /** On its button above the contents list. */
  label: string;
  /** Heads its contents list. */
  group: string;
  title: string;
  /** Below the title, side by side. */
  facts: readonly string[];
  tiles: readonly Tile[];
  /** Its printed twin: file below `assets/manuals`, and what messages call it. */
  pdf: { file: string; label: string };
  chapters: readonly Chapter[];
}

type Row = readonly [id: string, title: string, sections: number, more?: Pick<Chapter, 'prefix'>];

/** Chapters that are numbered by their order: 1, 2, 3. */
export const numbered = (rows: readonly Row[]): Chapter[] =>
  rows.map(([id, title, sections, more], at) => ({ id, title, sections, number: String(at + 1), ...more }));

export const tile = (icon: string, title: string, text: string, leadsTo: string): Tile => ({
  icon,
  title,
  text,
  leadsTo,
});
