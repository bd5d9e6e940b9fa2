import type { Page } from 'playwright-core';
import type { Html } from '../../base/html';

/**
 * What has happened before a picture is taken; `tools/sample/stages.ts` does it. Without a stage, a signed-in trader with
 * two terminals has just opened the application.
 */
export type Stage = 'report' | 'backtest' | 'strategy' | 'trading day';

/** Where a number stands: before or behind the element, or at its end, inside or below it. Never on a word. */
export type Place = 'before' | 'behind' | 'inside' | 'below';

/** How to take a picture of the running application. */
export interface Picture {
  /** As shown in the manual, in pixels. The file has twice as many. */
  width: number;
  /** Of the application's window, which is 1024 pixels wide; 700 without it. */
  height?: number;
  /** For what no browser shows: a plain diagram from our own data, in the application's styles. Its caption says so. */
  drawing?: Html;
  stage?: Stage;
  /** In the place of a stage: it begins where the picture above it in its table ended. */
  goesOn?: true;
  /** From there to what the picture shows. */
  steps?(page: Page): Promise<unknown>;
  /** A selector: without one, the picture shows the whole window. */
  part?: string;
  /** The elements that carry (1), (2) and so on. */
  numbers?: readonly (readonly [element: string, place: Place])[];
}
