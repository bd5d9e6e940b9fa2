/** What Zud Or holds for the life of the page; nothing of it is stored. */
import type { Terminal } from '../../../bridge/records';
import type { Answer } from './answer';

export interface Attachment {
  /** Stands after its kind. */
  label: string;
  /** What is sent. The trader may correct it. */
  text: string;
  /** It is still being read: there is no text yet. */
  busy?: boolean;
  /** Its text is on display. */
  open?: boolean;
}

export const KINDS = ['shot', 'logs'] as const;
export type Kind = (typeof KINDS)[number];

export interface Entry {
  /** The question; empty when only an attachment was sent. */
  q: string;
  /** The attachments' text. */
  log: string;
  /** None while it waits. */
  r?: Answer;
  /** Its way to the support team. */
  sent?: 'sending' | 'sent';
}

declare global {
  interface PageNames {
    /** Other features set `logs` and call `askAtts`. */
    ASK: {
      /** The last good answer to the status check. */
      status?: Record<string, unknown>;
      /** A screenshot's text. */
      shot?: Attachment;
      logs?: Attachment;
      /** Newest first, never shortened. */
      feed: Entry[];
      /** A question waits for its answer. */
      busy: boolean;
      /** Those whose logs can be attached. */
      terms: Terminal[];
    };
  }
}

export const ASK: PageNames['ASK'] = { feed: [], busy: false, terms: [] };

export const isStillReading = (): boolean => KINDS.some((kind) => ASK[kind]?.busy);

export const attachedText = (): string =>
  KINDS.map((kind) => (ASK[kind]?.busy ? '' : ASK[kind]?.text))
    .filter(Boolean)
    .join('\n');
