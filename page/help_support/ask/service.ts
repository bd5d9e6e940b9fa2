import { PRODUCT } from '../../../bridge/product';
import { isRecord } from '../../base/is_record';
import { post } from '../../build_client/service';

export interface Reply {
  /** Of HTTP. */
  status: number;
  body: Record<string, unknown>;
}

const NO_ANSWER = { success: false, error: 'Zud Or gave no answer. Please try again.' };

/** Fails without a connection. Anything but a record is no answer. */
export async function askHelp(path: 'status' | 'ask' | 'support', fields: object = {}): Promise<Reply> {
  const reply = await post(`/help/${path}`, { app_version: PRODUCT.version, ...fields });
  const body: unknown = await reply.json().catch(() => undefined);
  return { status: reply.status, body: isRecord(body) ? body : NO_ANSWER };
}
