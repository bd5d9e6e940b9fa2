import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

function refusal(): string | false {
  const folder = mkdtempSync(join(tmpdir(), 'links-'));
  try {
    symlinkSync(folder, join(folder, 'link'), 'junction');
    return false;
  } catch (error) {
    return `no symbolic links here: ${(error as Error).message}`;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** The `skip` of tests that need symbolic links: Windows may forbid them. */
export const withoutLinks = refusal();
