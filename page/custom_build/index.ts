import type { Feature } from '../app_shell/feature';
import { loadFollow } from './follow';
import { loadGrid } from './grid';

export const customBuild: Feature = {
  tag: 'custom_build',
  load() {
    loadGrid();
    loadFollow();
  },
  ready() {
    window.gridInit();
  },
};
