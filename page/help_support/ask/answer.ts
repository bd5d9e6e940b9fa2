/** What the help service answers to a question. */

/** An explained line of a log, or a prepared answer without one. */
export interface Item {
  id: string;
  title: string;
  line: string;
  meaning: string;
  /** What to do. */
  steps: string;
  /** When to turn to support. */
  support: string;
}

export interface Answer {
  /** "kb" is a prepared answer, "ai" a written one, "blocked" a refusal, "error" a failure. */
  source: string;
  items: Item[];
  answer: string;
  message: string;
  /** A written answer can be had. */
  more: boolean;
}

const textOf = (value: unknown): string => (['string', 'number'].includes(typeof value) ? String(value) : '');

/** Text that the page itself answers with. */
export const say = (source: 'blocked' | 'error', message: string): Answer => ({
  source,
  items: [],
  answer: '',
  message,
  more: false,
});

function readItem(item: unknown): Item {
  const { id, title, line, meaning, steps, support } = Object(item) as Record<keyof Item, unknown>;
  return {
    id: textOf(id),
    title: textOf(title),
    line: textOf(line),
    meaning: textOf(meaning),
    steps: textOf(steps),
    support: textOf(support),
  };
}

/** A reply without a source is a failure. */
export function readAnswer({ source, items, answer, message, more, error }: Record<string, unknown>): Answer {
  if (!source) return say('error', textOf(error) || 'Zud Or could not answer just now. Please try again.');
  return {
    source: textOf(source),
    items: Array.isArray(items) ? items.map(readItem) : [],
    answer: textOf(answer),
    message: textOf(message),
    more: more === true,
  };
}
