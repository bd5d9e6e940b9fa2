// The engine's Python tests, in the page's runtime and, where there is one, in the computer's own Python.
import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { test } from 'node:test';
import { promisify } from 'node:util';
import { startPython } from '../build/python';

const root = join(import.meta.dirname, '../..');
const script = 'tools/py_engine_tests/report.py';
const run = promisify(execFile);

async function inThePage(): Promise<string> {
  const lines: string[] = [];
  const python = await startPython({ stdout: (line) => lines.push(line) });
  python.mountNodeFS('/project', root);
  try {
    python.runPython(`import runpy; runpy.run_path('/project/${script}')`);
  } catch (fault) {
    // The error itself would be printed with its line of the runtime, which is a megabyte long.
    throw new Error((fault as Error).message);
  }
  return lines.join('\n');
}

async function onTheComputer(): Promise<string> {
  for (const program of ['python3', 'python']) {
    const isNewEnough = 'import sys; sys.exit(sys.version_info < (3, 11))';
    const found = await run(program, ['-S', '-c', isNewEnough]).catch(() => undefined);
    if (found) return (await run(program, ['-S', script], { cwd: root, maxBuffer: 2 ** 26 })).stdout;
  }
  return '';
}

const [page, computer] = await Promise.all([inThePage(), onTheComputer()]);
for (const [where, output] of [
  ['page', page],
  ['native Python', computer],
])
  for (const line of output!.trim().split('\n').filter(Boolean)) {
    const { name, fault, skip } = JSON.parse(line);
    test(`${name} (${where})`, { skip }, () => assert.ok(!fault, fault));
  }
assert.ok(page, 'the runtime ran no tests');
