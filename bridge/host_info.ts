import { PRODUCT } from './product';

export interface HostInfo {
  /** "win32", "darwin", "linux" … */
  platform: string;
  isDesktop: true;
  productName: string;
  productLine: string;
  htmlVersion: string;
}

export const hostInfo = (platform: string): HostInfo => ({
  platform,
  isDesktop: true,
  productName: PRODUCT.name,
  productLine: PRODUCT.mark,
  htmlVersion: PRODUCT.pageVersion,
});
