declare global {
  interface PageNames {
    /** Shows the beginning of the generated source in the Code Analyser. */
    anlRefreshPreview?: () => void;
    anlSwitchTab?: (tab: number) => void;
  }
}

export function startCodeAnalyser(): void {}
