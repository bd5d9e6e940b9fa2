import type { HostInfo } from './host_info';
import type { ObjectName, PageObject } from './operations';

type BridgeObjects = { [Name in ObjectName]?: PageObject<Name> } & { hostInfo?: HostInfo };

declare global {
  /** Outside the desktop application there is none of the bridge's objects. */
  interface Window extends BridgeObjects {}
}
