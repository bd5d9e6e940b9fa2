import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { SourceView } from './view';

const generated = readFileSync('page/ea_codegen/reviewed/everything_on.mq5', 'utf8');

test('code: comments and texts are blank, all else keeps its place', () => {
  const text = [`a = "x // \\" {"; // "b" {`, `/* } "`, ` input int c = 1; */ d = '"'; "open`, `e = '/*'; f();`];
  const code = [`a = "         ";         `, `      `, `                     d = ' '; "    `, `e = '  '; f();`];
  assert.deepEqual(new SourceView(text.join('\n')).code.split('\n'), code);
});

const INPUTS: [name: string, line: string, ...expected: (string | undefined)[]][] = [
  ['plain', 'input int A = 5; // Five', 'int', 'A', '5', 'Five'],
  ['sinput, tight', 'sinput double A=-0.5;//x', 'double', 'A', '-0.5', 'x'],
  ['indented, in a text a ";" and "//"', '\t input  string A = "a; // b" ;', 'string', 'A', '"a; // b"', ''],
  ['a call', 'input int A = (int)MathMax(1, (2)); // c', 'int', 'A', '(int)MathMax(1, (2))', 'c'],
  ['a colour and a date', "input datetime A = D'2024.01.01, 00:00';", 'datetime', 'A', "D'2024.01.01, 00:00'", ''],
  ['a comment before and behind the value', 'input int A = /* or 6 */ 5 /* was 4 */; // c', 'int', 'A', '5', 'c'],
  ['no ";"', 'input int A = 5 // c\nint b = 6;', 'int', 'A', '5', ''],
  ['over two lines', 'input string A = "a"\n  "b";', 'string', 'A', '"a"\n  "b"', ''],
  ['no value', 'input ENUM_X A; // c', 'ENUM_X', 'A', '', 'c'],
  ['for MetaTrader 4', '#ifndef __MQL5__\ninput int A = 5;\n#endif'],
  ['commented out', '// input int A = 5;'],
  ['in a text', 'Print("input int A = 5;");'],
  ['a group', 'input group "A = 5"\ninput group "int A = 1;"'],
  ['another word', 'int myinput int A = 5;'],
];
for (const [name, line, type, is, value, caption] of INPUTS)
  test(`an input: ${name}`, () => {
    const source = new SourceView(`int z;\n${line}\ninput int Z = 7;`);
    const found = source.input('A');
    assert.deepEqual(found && [found.type, found.name, found.value, found.caption], type && [type, is, value, caption]);
    if (value) assert.equal(source.text.slice(found!.place.start, found!.place.end), value);
    assert.equal(source.input('Z')?.value, '7');
  });

test('several inputs in one declaration are changed one by one', () => {
  let source = new SourceView('input int Fast = 12, Slow, Signal = (1, 9); // Periods');
  assert.deepEqual(
    source.inputs.map((input) => [input.name, input.value, input.caption]),
    [
      ['Fast', '12', 'Periods'],
      ['Slow', '', 'Periods'],
      ['Signal', '(1, 9)', 'Periods'],
    ],
  );
  for (const [name, value] of [
    ['Fast', '8'],
    ['Slow', '21'],
    ['Signal', '5'],
  ] as const)
    source = source.setValue(source.input(name)!, value);
  assert.equal(source.text, 'input int Fast = 8, Slow = 21, Signal = 5; // Periods');
});

const BODIES: [name: string, text: string, body: string | undefined][] = [
  ['on the header line', 'void OnTick(){ a(); }', ' a(); '],
  ['on a line of its own, with an argument', 'void OnTick( void )\n  // now\n{if(x){a();}}', 'if(x){a();}'],
  [
    'behind macros with braces',
    '#define BEGIN { if\n#define L \\\n for(;;) { \\\n {\nvoid OnTick() { a(); }',
    ' a(); ',
  ],
  ['a default in brackets', 'int OnTick(int a = (1)) { b(); }', ' b(); '],
  ['braces in texts and comments', 'void OnTick() { a("}"); /* } */ b(); } // }', ' a("}"); /* } */ b(); '],
  ['behind a directive', '#define A(x) (x)\nvoid OnTick() { a(); }', ' a(); '],
  [
    'a call and a prototype first',
    'void OnTick();\nvoid F() { if(OnTick()) { b(); } }\nvoid OnTick() { a(); }',
    ' a(); ',
  ],
  [
    'a method of a class',
    'class C { void OnTick() { b(); } };\nvoid C::OnTick() { c(); }\nvoid OnTick() { a(); }',
    ' a(); ',
  ],
  ['in branches', '# ifdef A\nint start() {\n#else\nvoid OnTick() {\n#endif\n a(); }\nvoid F() {}', '\n#endif\n a(); '],
  ['behind a long part that is commented out', `/*${' '.repeat(200_000)}*/ void OnTick() { a(); }`, ' a(); '],
  ['of a library', 'int OnTick(int a) export { a(); }', ' a(); '],
  ['only a method', 'void C :: OnTick() { c(); }', undefined],
  [
    'for MetaTrader 4 first',
    '#ifdef __MQL4__\nvoid OnTick() { b(); }\n#else\nvoid OnTick() { a(); }\n#endif',
    ' a(); ',
  ],
  ['in branches of the author', '#ifdef X\nvoid OnTick() { }\n#else\nvoid OnTick() { }\n#endif', undefined],
  ['never closed', 'void OnTick() { c();', undefined],
];
for (const [name, text, body] of BODIES)
  test(`a function's body: ${name}`, () => {
    const place = new SourceView(text).body('OnTick');
    assert.equal(place && text.slice(place.start, place.end), body);
  });

test('a changed view equals one made from the changed text', () => {
  const start = new SourceView(generated);
  const pieces = [
    '#endif\n#ifdef __MQL4__\n',
    '"$& // {"',
    '/* a\n{ */ 5',
    '5 // five',
    '/* open',
    'a("open',
    '',
    'void New() { }\n',
  ];
  const places = [start.input('MagicNumber')!.place, start.body('OnTick')!, { start: 0, end: 0 }];
  for (const place of places)
    for (const piece of pieces) {
      const changed = start.replace(place, piece);
      assert.equal(changed.text, generated.slice(0, place.start) + piece + generated.slice(place.end));
      assert.equal(changed.code, new SourceView(changed.text).code, piece);
    }
});

const LINES: [name: string, text: string, expected: string][] = [
  ['behind the line', 'void F() {\n  a();\n}', 'void F() {\n  new();\n  a();\n}'],
  ['its comment stays', 'void F() { // f\n  a();\n}', 'void F() { // f\n  new();\n  a();\n}'],
  ['code on the same line', 'void F() { a(); }', 'void F() {\n  new();\n a(); }'],
  ['a longer comment', 'void F() { /* f\n g */ a(); }', 'void F() {\n  new();\n /* f\n g */ a(); }'],
];
for (const [name, text, expected] of LINES)
  test(`inserted lines: ${name}`, () => {
    const source = new SourceView(text);
    assert.equal(source.insertLines(source.body('F')!.start, '  new();').text, expected);
  });

test('a generated source: every input and handler is found', () => {
  const source = new SourceView(generated);
  assert.equal(source.inputs.length, generated.match(/^input (?!group)/gm)!.length);
  assert.equal(source.input('MagicNumber')?.value, 'QVX_BUILD_MAGIC');
  for (const name of ['OnInit', 'OnTick', 'OnDeinit', 'CheckBuyEntry', 'CheckExits'])
    assert.ok(source.body(name), name);
  const { start, end } = source.lineAt(source.input('LotSize')!.place.start);
  assert.match(generated.slice(start, end), /^input double LotSize = .*$/);
});
