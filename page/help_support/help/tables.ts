/** The texts of the manuals. `manuals.js`, a script of its own beside the page, brings them. */

/** Texts here are markup, except those of the search. */
export interface HelpChapter {
  id: string;
  title: string;
  /** Shown where HELP_BODIES has nothing for the chapter. */
  body: string;
}

export interface HelpHeader {
  title: string;
  sub: string;
  tiles: { icon: string; title: string; desc: string; target: string }[];
}

export interface SearchRecord {
  id: string;
  /** Where it stands: "6. Risk Management". */
  sec: string;
  title: string;
  text: string;
}

/** The chapter that joins its manual only when the page has loaded. */
export const SEAT_CHAPTER = 'it-seat';

export interface HelpTables {
  /** The chapters of each manual but the Custom Build manual, in their order. */
  HELP: Record<string, HelpChapter[]>;
  HELP_META: Record<string, HelpHeader>;
  /** The texts of the chapters, by their ids. */
  HELP_BODIES: Record<string, string>;
  /** For the search of the Custom Build manual. */
  HELP_SEARCH_INDEX: SearchRecord[];
  /** All chapters of the Custom Build manual. */
  HELP_CUSTOM: string;
  /** The chapter with the id `SEAT_CHAPTER`. */
  HELP_SEAT: { title: string; body: string };
  /** The engines whose Feature Guide is written. */
  HELP_GUIDES: string[];
}

declare global {
  interface PageNames extends HelpTables {}
}
