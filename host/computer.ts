import { homedir } from 'node:os';

/** What a search of this computer depends on; a test gives a folder of its own. */
export interface Computer {
  platform: NodeJS.Platform;
  home: string;
  env: Record<string, string | undefined>;
}

export const thisComputer = (): Computer => ({ platform: process.platform, home: homedir(), env: process.env });
