import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { MANUALS, root } from './library';

/** Where an engine's Feature Guide is written, if it is. */
export function guideFile(style: string): string | undefined {
  const path = `${MANUALS}/engine_guides/${style}.md`;
  return existsSync(join(root, path)) ? path : undefined;
}
