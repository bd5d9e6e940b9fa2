import { request as httpRequest } from 'node:http';
import { request as httpsRequest } from 'node:https';

/** The development service alone speaks plain http, on this computer. */
export function transportFor({ protocol, hostname }: URL): typeof httpsRequest {
  if (protocol === 'https:') return httpsRequest;
  if (protocol === 'http:' && hostname === '127.0.0.1') return httpRequest;
  throw new Error(`${protocol}//${hostname} is not an HTTPS address`);
}
