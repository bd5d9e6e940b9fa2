import type { IncomingMessage } from 'node:http';
import { PRODUCT } from '../bridge/product';
import { transportFor } from './transport';

const MAX_BYTES = 64 * 1024 * 1024;

export interface ServiceAnswer {
  /** The HTTP status, or 0 when no whole answer arrived. */
  status: number;
  /** Nothing when the answer is not JSON. */
  json?: any;
}

async function textOf(answer: IncomingMessage): Promise<string> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of answer) {
    size += part.length;
    if (size > MAX_BYTES) return '';
    parts.push(part);
  }
  return Buffer.concat(parts).toString();
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * Posts a record and answers whatever happens. `timeout` counts only while nothing arrives. (Node's own `fetch` gives
 * up after five silent minutes, and a compile may take longer.)
 */
export function postJson(address: string, body: object, timeout = 20_000): Promise<ServiceAnswer> {
  return new Promise<ServiceAnswer>((resolve, reject) => {
    const url = new URL(address);
    const text = JSON.stringify(body);
    const headers = { 'Content-Type': 'application/json', 'Content-Length': Buffer.byteLength(text) };
    const request = transportFor(url)(url, { method: 'POST', headers, timeout }, (answer) => {
      textOf(answer).then((received) => resolve({ status: answer.statusCode ?? 0, json: parse(received) }), reject);
    });
    request.on('error', reject);
    request.on('timeout', () => request.destroy(new Error('timed out')));
    request.end(text);
  }).catch(() => ({ status: 0 }));
}

/** The caller puts the session token into the body, as `session_token`. */
export const askBuildService = (route: string, body: object, timeout?: number): Promise<ServiceAnswer> =>
  postJson(PRODUCT.buildService + route, body, timeout);
