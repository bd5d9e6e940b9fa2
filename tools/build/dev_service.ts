/**
 * Tells all that is imported after this file where the development service is. Read at build time only: a packaged
 * application cannot be pointed elsewhere.
 */
const address = process.env.QV_DEV_SERVICE;
if (address && !/^http:\/\/127\.0\.0\.1:\d+$/.test(address))
  throw new Error(`QV_DEV_SERVICE must look like http://127.0.0.1:8080, not "${address}"`);
globalThis.DEV_SERVICE = address || undefined;
