import product from '../product.json';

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
  productName: product.name,
  productLine: product.mark,
  htmlVersion: product.pageVersion,
});
