/** What Zud Or holds for the life of the page; nothing of it is stored. */
import type { Terminal } from '../../../bridge/records';
import type { Answer } from './answer';

export interface Attachment {
  /** Stands behind the name of its kind: "12 lines read". */
  label: string;
  /** What is sent. The trader may correct it. */
  text: string;
  /** Whether the attachment is still being read: there is no text yet. */
  busy?: boolean;
  /** Whether the attachment's text is on display. */
  open?: boolean;
}

export const KINDS = ['shot', 'logs'] as const;
export type Kind = (typeof KINDS)[number];

export interface Entry {
  /** The question; empty when only an attachment was sent. */
  q: string;
  /** The attachments' text. */
  log: string;
  /** The answer; missing while the question waits for it. */
  r?: Answer;
  /** Whether it is on its way to the support team, or has arrived there. */
  sent?: 'sending' | 'sent';
}

declare global {
  interface PageNames {
    /** The state of Zud Or. Code that changes `shot` or `logs` has to call `askAtts` afterwards. */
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
      /** The terminals whose logs can be attached. */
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
