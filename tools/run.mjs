// Runs a TypeScript tool: node tools/run.mjs <file> [arguments]
import { spawnSync } from 'node:child_process';
import { installPackages } from './install.mjs';

installPackages();
const { status } = spawnSync(process.execPath, ['--import', './tools/register.mjs', ...process.argv.slice(2)], {
  stdio: 'inherit',
});
process.exitCode = status ?? 1;
