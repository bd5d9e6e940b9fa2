import type { Page } from 'playwright-core';
import product from '../../../product.json';
import { reopenPage } from '../../../tools/testing/browser';

/** A body as JSON, a text as it is, or the status of a refusal; nothing stands for a service that cannot be reached. */
type Answer = object | string | number | undefined;

/** Opens the page anew for a signed-in user; `answer` plays the build service, request by request. */
export async function openSignedIn(
  answer: (path: string, request: any) => Answer | Promise<Answer>,
  options?: Parameters<typeof reopenPage>[0],
): Promise<Page> {
  const page = await reopenPage(options);
  await page.route(`${product.buildService}/**`, async (route) => {
    const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' };
    const request = route.request();
    if (request.method() === 'OPTIONS') return route.fulfill({ headers });
    // The page also looks for updates and news.
    if (request.method() === 'GET') return route.abort();
    const reply = await answer(new URL(request.url()).pathname, request.postDataJSON());
    if (reply === undefined) return route.abort();
    if (typeof reply === 'number') return route.fulfill({ headers, status: reply, json: { error: 'No.' } });
    return route.fulfill({ headers, body: typeof reply === 'string' ? reply : JSON.stringify(reply) });
  });
  await page.evaluate(() => {
    window.ULVR!.session = { customerId: 'customer', token: 'the-token-of-the-session' };
  });
  return page;
}

/** What the service answers once it has built what was asked for. */
export const built = ({ filename, rebake_uid }: any, more: object = {}) => ({
  success: true,
  filename: `${filename}.zip`,
  bundle: Buffer.from(`the files of ${filename}`).toString('base64'),
  build_uid: rebake_uid ?? `uid-of-${filename}`,
  manifest: { build_uid: rebake_uid ?? `uid-of-${filename}` },
  ...more,
});

/** A host with two terminals. Its installs wait in `window.installs` until a test answers them. */
export const HOST = `
  window.installs = [];
  const list = () => ({ ok: true, terminals: ['a', 'b'].map((id) => ({ id, label: 'Terminal ' + id, dir: '/' + id })) });
  window.qvMt5 = {
    terminals: async () => list(),
    install: (request) => new Promise((answer) => window.installs.push({ request, answer })),
  };`;

/** Puts a report on display as if it had been loaded. It has no trades, and its inputs name this build. */
export const loadReportOf = (page: Page, uid: string, inputs: Record<string, string> = {}): Promise<void> =>
  page.evaluate(
    (settings) => {
      Object.assign(window.SA, { trades: [], summary: {}, settings });
      window.anlFinalizeLoad(`report of ${settings.InpBuildUID}`);
      window.go('analyser');
      window.showPage('anl-page-overview');
    },
    { ...inputs, InpBuildUID: uid },
  );
