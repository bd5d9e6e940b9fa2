// Runs a TypeScript tool: node tools/run.mjs <file> [arguments]
import { spawn } from 'node:child_process';
import { follow } from './follow.mjs';
import { installPackages } from './install.mjs';

installPackages();
follow(
  spawn(process.execPath, ['--import', './tools/register.mjs', ...process.argv.slice(2)], {
    stdio: 'inherit',
  }),
);
