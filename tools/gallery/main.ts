import { spawn } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { browserSwitches } from '../../app/browser_window/switches';
import { buildApplication } from '../build/build';
import { browserProgram } from '../testing/browser';
import { printGallery } from './gallery';

await buildApplication();
const build = join(import.meta.dirname, '../../build');
const file = join(build, 'gallery.html');
writeFileSync(file, printGallery(readFileSync(join(build, 'app/page.css'), 'utf8')));
console.log(file);
if (process.env.DISPLAY || process.platform !== 'linux')
  spawn(browserProgram(), [...browserSwitches({ throttled: true }), pathToFileURL(file).href], {
    detached: true,
    stdio: 'ignore',
  }).unref();
