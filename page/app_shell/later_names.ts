/** Page-wide functions of features that are not built yet. Their own folder declares them when it comes. */
declare global {
  interface PageNames {
    /** What Deep Analysis has found in the report on display. */
    DA?: { ran: boolean; blueprintValuePatches: ValuePatch[]; blueprintCode?: string };
    /** Draws the Strategy Blueprint anew for the source that has just been confirmed. */
    refreshBlueprintDisplay?: () => void;
    askMeClose?: () => void;
    /** Zud Or's state: a text that goes with the next question. `askAtts` shows it. */
    ASK?: { logs?: { label: string; text: string; open: boolean } };
    askAtts?: () => void;
    helpClose?: () => void;
    helpGoHome?: () => void;
    /** Clicks of the frame and of both products. */
    askMeOpen?: () => void;
    helpOpenPage?: () => void;
    qvOpenGuides?: (from: string) => void;
    qvDownloadManual?: (guide: string) => void;
  }
}

/** A value that the Strategy Blueprint would change. Texts may stand in double quotes. */
export interface ValuePatch {
  /** An input of the Expert Advisor. */
  param: string;
  /** Its value in the report. */
  from: string | number;
  to: string | number;
  why?: string;
}
