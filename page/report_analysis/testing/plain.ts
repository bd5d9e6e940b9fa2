import type { Html } from '../../base/html';

/** For tests: what a reader sees of some markup. */
export const plain = ({ text }: Pick<Html, 'text'>): string =>
  text
    .replace(/<style>.*?<\/style>/s, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');
