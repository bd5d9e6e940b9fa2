import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SourceView } from '../reading/view';
import { addFunctions, placeForDeclarations } from './places';

/** What the declarations of a source without inputs go behind, and what new functions do. */
const CASES: [name: string, above: string, declarations: string, functions?: string][] = [
  ['nothing', '', ''],
  ['the comment of its first function', '\n// Ends\n', '', '\n'],
  ['a box about the whole file', '//+--+\n//| EA |\n//+--+\n', '//+--+\n//| EA |\n//+--+'],
  ['such a box, and a comment', '// EA\n\n// Ends\n', '// EA', '// EA\n\n'],
  ['a long comment', '\n/* Ends\n// all */\n', '\n/* Ends\n// all */'],
  ['a variable with a comment', 'int a; // x\n// Ends\n', 'int a; // x', 'int a; // x\n'],
];
for (const [name, above, declarations, functions = above] of CASES)
  test(`a source that begins with ${name} keeps its comments whole, and with their functions`, () => {
    const source = new SourceView(`${above}void OnDeinit(const int reason) { }\n`);
    assert.equal(source.text.slice(0, placeForDeclarations(source, source.text.length)), declarations);
    assert.equal(addFunctions(source, 'NEW', 0).text.split('NEW')[0], functions);
  });
