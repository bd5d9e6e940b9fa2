interface PlaceCaptions {
  /** Of buttons, fields, tabs and headings. */
  controls: string[];
  /** Everything else that stands there, choices of lists included. */
  texts: string[];
}

/** By the name of page, dialog or cover. What stands around the pages has the name "". */
export type Captions = Record<string, PlaceCaptions>;

/** Signs before and after the words are decoration: "📥 Install into MetaTrader 5", "Add a terminal folder…". */
export const captionOf = (text: string): string =>
  text
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^[^\p{L}\p{N}($%]+(?=[\p{L}\p{N}($])/u, '')
    .replace(/[\s…:*▾▸→]+$/u, '');
