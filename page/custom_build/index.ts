import type { Feature } from '../app_shell/feature';
import { loadFollow } from './follow';

export const customBuild: Feature = {
  tag: 'custom_build',
  load() {
    loadFollow();
  },
};
