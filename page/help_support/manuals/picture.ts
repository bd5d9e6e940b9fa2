import type { Page } from 'playwright-core';

/** What the application is given before a picture is taken: `tools/sample` has it. */
export type Stage = 'fresh' | 'terminals';

/** Where a number stands: before or behind the element, or within its end. */
export type Place = 'before' | 'behind' | 'within';

/** How to take a picture of the running application. */
export interface Picture {
  /** As shown in the manual, in pixels. The file has twice as many. */
  width: number;
  stage: Stage;
  /** From the opened application to what the picture shows. */
  steps?(page: Page): Promise<unknown>;
  /** A selector: without one, the picture shows the whole window. */
  part?: string;
  /** The elements that carry (1), (2) and so on. */
  numbers?: readonly (readonly [element: string, place: Place])[];
}
