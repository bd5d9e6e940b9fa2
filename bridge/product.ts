import { version } from '../package.json';
import product from '../product.json';

declare global {
  /** Address of the development service; the build puts it in, a packaged application has none. */
  var DEV_SERVICE: string | undefined;
}

const devService = typeof DEV_SERVICE === 'string' ? DEV_SERVICE : undefined;

export const PRODUCT = {
  ...product,
  version,
  buildService: devService ?? product.buildService,
  documentation: devService ?? product.documentation,
};
