import type { Feature } from '../app_shell/feature';

export const templateLibrary: Feature = { tag: 'snippet_page' };
