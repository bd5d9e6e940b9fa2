import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { watching } from './watching';

declare global {
  /** State and operations of the Live Monitor. A feature that draws into its card adds its own here. */
  interface LiveMonitor {}
  interface PageNames {
    LIVE: LiveMonitor;
  }
}

export const liveMonitoring: Feature = {
  tag: 'live_monitoring',
  load: () => publish({ LIVE: { ...watching } as LiveMonitor }),
};
