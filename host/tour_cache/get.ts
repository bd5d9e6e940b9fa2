import type { IncomingMessage } from 'node:http';
import { transportFor } from '../transport';

export const QV_TOUR_MAX_BYTES = 40 * 1024 * 1024;
const REDIRECTS = 4;
const MOVED = [301, 302, 303, 307, 308];

const answerOf = (url: URL, timeout: number) =>
  new Promise<IncomingMessage>((resolve, reject) => {
    let answer: IncomingMessage | undefined;
    const request = transportFor(url)(url, { timeout }, (arrived) => {
      answer = arrived;
      resolve(arrived);
    });
    request.on('error', reject);
    request.on('timeout', () => (answer ?? request).destroy(new Error('timed out')));
    request.end();
  });

async function bodyOf(answer: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of answer) {
    size += part.length;
    // Leaving the loop ends the transfer.
    if (size > QV_TOUR_MAX_BYTES) throw new Error('too large');
    parts.push(part);
  }
  return Buffer.concat(parts);
}

/** The body behind an address, at most 40 MiB. `timeout` counts only while nothing arrives. */
export async function qvGet(address: string, timeout = 30_000): Promise<Buffer> {
  let url = new URL(address);
  for (let redirects = 0; ; redirects++) {
    const answer = await answerOf(url, timeout);
    const { statusCode = 0, headers } = answer;
    if (statusCode === 200) return bodyOf(answer);
    answer.destroy();
    if (!MOVED.includes(statusCode) || !headers.location) throw new Error(`HTTP ${statusCode}`);
    if (redirects === REDIRECTS) throw new Error('too many redirects');
    const next = new URL(headers.location, url);
    if (next.protocol !== url.protocol) throw new Error(`redirected from ${url.protocol} to ${next.protocol}`);
    url = next;
  }
}
