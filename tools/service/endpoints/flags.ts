import { PRODUCT } from '../../../bridge/product';
import { type Endpoint, json } from '../reply';

const nextVersion = (): string => {
  const [major, minor = '0'] = PRODUCT.version.split('.');
  return `${major}.${Number(minor) + 1}.0`;
};

/** Always offers the next version, so that the banner can be seen. */
export const flags: Endpoint = (url) => ({
  'GET /app/flags': () =>
    json({ update_notice: { enabled: true, version: nextVersion(), message: 'a sample notice for development', url } }),
});
