import type { openLink } from './world_link';

/**
 * Runs in the page's own world: waits for the bridge script's element, then defines what that script offers.
 * Sent to the browser as text, like `openLink`.
 */
export function pageWorld(secret: string, open: typeof openLink): void {
  if (window !== window.top) return;
  document.addEventListener(
    secret,
    (event) => {
      const element = (event as MouseEvent).relatedTarget!;
      open(element, secret, 'to-page', 'to-preload').onMessage(({ expose, value }) =>
        Object.defineProperty(window, expose, { value, enumerable: true }),
      );
    },
    { once: true },
  );
}
