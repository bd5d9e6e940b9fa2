/** Page-wide functions of features that are not built yet. Their own folder declares them when it comes. */
declare global {
  interface PageNames {
    askMeClose?: () => void;
    /** Zud Or's state: a text that goes with the next question. `askAtts` shows it. */
    ASK?: { logs?: { label: string; text: string; open: boolean } };
    askAtts?: () => void;
    /** Clicks of the frame. */
    askMeOpen?: () => void;
  }
}

export {};
