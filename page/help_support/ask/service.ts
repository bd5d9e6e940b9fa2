import { PRODUCT } from '../../../bridge/product';
import { isRecord } from '../../base/is_record';
import { post } from '../../build_client/service';

export interface Reply {
  /** The status code of HTTP. */
  status: number;
  body: Record<string, unknown>;
}

const NO_ANSWER = { success: false, error: 'Zud Or gave no answer. Please try again.' };

/** How long each may take, in milliseconds: a written answer takes its time. */
const LIMITS = { status: 10_000, ask: 90_000, support: 30_000 };

/** Fails without a connection. Anything but a record is no answer. */
export async function askHelp(path: keyof typeof LIMITS, fields: object = {}): Promise<Reply> {
  const reply = await post(`/help/${path}`, { app_version: PRODUCT.version, ...fields }, LIMITS[path]);
  const body: unknown = await reply.json().catch(() => undefined);
  return { status: reply.status, body: isRecord(body) ? body : NO_ANSWER };
}
