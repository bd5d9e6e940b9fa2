// Compiles what all checks and trials share, which would otherwise hold up the first ones.
import { loadPrelude } from './src/prelude';
import { buildTerminal } from './src/terminal';

await buildTerminal((await loadPrelude()).header);
