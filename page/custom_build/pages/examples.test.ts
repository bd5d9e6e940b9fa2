import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkSource } from '../../../tools/mql5_check';
import { sourceWith } from '../../ea_codegen/testing';
import { entryPage } from './entry';
import { exitPage } from './exit';
import { manualPage } from './manual';

const SIGNS: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&quot;': '"', '&#39;': "'", '&amp;': '&' };

test('the examples that empty code boxes show compile together', async () => {
  const boxes = [entryPage(), exitPage(), manualPage()]
    .join('')
    .matchAll(/<textarea[^>]* id="(\w+)"[^>]* placeholder="([^"]*)"/g);
  const examples = [...boxes].map(([, box, text]) => [
    box!,
    // Some stand in comments
    text!.replace(/&#?\w+;/g, (sign) => SIGNS[sign]!).replace(/^\/\/ (?=.*[;}]$)/gm, ''),
  ]);
  assert.equal(examples.length, 8);
  assert.deepEqual(await checkSource(sourceWith(Object.fromEntries(examples)), { warnings: true }), []);
});
