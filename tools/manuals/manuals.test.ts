import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SEAT_CHAPTER } from '../../page/help_support/help/tables';
import { intelligentTrading } from '../../page/help_support/manuals/it';
import { INDICATORS } from '../../page/strategy/indicators';
import type { Captions } from './captions/caption';
import { readSource } from './chapters/blocks';
import { type ReadChapter, readLibrary } from './chapters/library';
import { readMarks } from './chapters/marks';
import { tableRows } from './chapters/text_table';
import { checkChapters } from './check';
import { printBody } from './markup';
import { pageTables } from './page_tables';

const library = readLibrary();
const marks = readMarks(library);

const CAPTIONS: Captions = {
  '': { controls: ['Manual', 'Risk'], texts: [] },
  Risk: { controls: ['Max Loss', 'Save all'], texts: ['From Peak'] },
  Lab: { controls: ['Run'], texts: [] },
};

/** A chapter of the engines' manual, and what is wrong with it. */
function write(text: string): { chapter: ReadChapter; faults: string[] } {
  const faults: string[] = [];
  const report = (line: number, message: string) => faults.push(`${line}: ${message}`);
  const source = readSource(text, report);
  const chapter = { id: 'it-x', title: 'X', number: '7', sections: 1, set: intelligentTrading, path: 'x.md', source };
  const checked = checkChapters([chapter], { marks, captions: CAPTIONS });
  return { chapter, faults: [...faults, ...checked.faults.map(({ line, message }) => `${line}: ${message}`)] };
}

test('a chapter is printed as its readers see it', () => {
  const { chapter, faults } = write(`pages: Risk

## Limits
Set {label Max
Loss} in {page Risk} (_soon_), 5 % < b, "so" it's {label Risk}". {ref it-risk} tells more.
1. Press {label 💾 Save all…}.
2. **Then.** Wait for \`a|b\`.

| Input | |
|---|---|
| {input v5 RiskPercent} | {input v5 RiskPercent} |
| {label Run \\| Lab} | {start buyGridTier2LotSize} of {count indicators}, {input ea MaxHedgeTrades} |

> Important. {label Run | Lab}: {start v5 RiskPercent}, {start v5 UseTrailingStop}`);
  assert.deepEqual(faults, []);
  assert.equal(
    printBody(chapter, marks).text,
    `<div class="help-sub"><h3 class="help-h3">7.1 Limits</h3><div class="help-body">` +
      `<p>Set <strong>Max Loss</strong> in <strong>Risk</strong> (<em>soon</em>), 5 % &lt; b, “so” it’s <strong>Risk</strong>”. Chapter 7 tells more.</p>` +
      `<ul class="help-list steps"><li><strong>Step 1.</strong> Press <strong>💾 Save all…</strong>.</li>` +
      `<li><strong>Step 2.</strong> <strong>Then.</strong> Wait for <code>a|b</code>.</li></ul>` +
      `<div class="help-table"><div class="help-tr help-th"><div>Input</div><div></div></div>` +
      `<div class="help-tr"><div><code>RiskPercent</code> (1.05)</div><div><code>RiskPercent</code></div></div>` +
      `<div class="help-tr"><div><strong>Run</strong></div><div>0.40 of ${INDICATORS.length}, <strong>Most hedges open at a time</strong> (1)</div></div></div>` +
      `<p class="help-important"><strong>Important.</strong> <strong>Run</strong>: 1.05, on</p></div></div>`,
  );
});

const FAULTS: [text: string, line: number, message: RegExp][] = [
  ['{label Max Win}', 4, /^nothing is called "Max Win" on "Risk". Did you mean "Max Loss"/],
  ['Press\n{label Run}', 5, /^"Run" is not on "Risk" but on "Lab"\. For the other page write \{label Run \| Lab\}/],
  ['{label Run | Laboratory}', 4, /^there is no page "Laboratory"/],
  ['{page Riks}', 4, /^there is no page "Riks"/],
  ['{start maxDrawdown}', 4, /^no control has the id "maxDrawdown"/],
  ['{start v5 RiskPercents}', 4, /^v5 has no input "RiskPercents"/],
  ['{input v5 RiskPercents}', 4, /^v5 has no input "RiskPercents"/],
  ['{input ea MaxHedgeTrades | Least}', 4, /^the input MaxHedgeTrades does not begin with "Least"/],
  ['{ref it-risks}', 4, /^no chapter is called "it-risks"/],
  ['{mt5 Navigtor}', 4, /^"Navigtor" is not among/],
  ['{button Run}', 4, /^there is no mark \{button …\}/],
  ['- one\n- see chapter 7', 5, /^"chapter 7": numbers of chapters change/],
  ['Press **Run**', 4, /^"Run": bold is for lead-ins/],
  ['the _{label Run}_ button', 4, /^"\{label Run}": marks are not read inside/],
  ['a <b>word</b>', 4, /^"<b>": no HTML here/],
  ['![Of what](no_such_picture)', 4, /^no table says how to take the picture "no_such_picture"/],
  ['![Where to press (1)](install_done)', 4, /^the caption explains 1 numbers, the picture "install_done" has 2/],
  ['{inputs v7 ACCOUNT}', 4, /^the card of v7 has no inputs under "ACCOUNT". Did you mean "ACCOUNT & SIZING"/],
  ['> Beware.', 4, /^such a box begins with/],
  ['| a | b |\n|---|---|\n| a |', 6, /^this row has 1 cells, the headings are 2/],
  ['### Deeper', 4, /^this cannot be read: headings begin with/],
];
for (const [text, line, message] of FAULTS)
  test(`named with its line: ${text.replaceAll('\n', ' ')}`, () => {
    const { faults } = write(`pages: Risk\n\n## Title\n${text}\n\nWords.`);
    assert.match(faults.join('\n'), new RegExp(`^${line}: ${message.source.slice(1)}`));
    assert.equal(faults.length, 1);
  });

test('lists of inputs that follow each other have one head', () => {
  const { chapter } = write(
    'pages: Risk\n\n## Title\n{inputs v6 S4-SELLm}\n\n{inputs v6 S6-SELLm}\n\nWords.\n\n{inputs v6 SIZING}',
  );
  assert.equal(printBody(chapter, marks).text.match(/help-th/g)?.length, 2);
});

test('a text table keeps its columns, and long cells go on below', () => {
  assert.deepEqual(
    tableRows([
      ['Key', 'Meaning'],
      ['a', `${'word '.repeat(17)}end`],
    ]),
    [
      '─'.repeat(86),
      'Key  Meaning',
      '─'.repeat(86),
      `a    ${'word '.repeat(16).trim()}\n     word end`,
      '─'.repeat(86),
    ],
  );
});

test('each manual has its chapters, and each tile leads to one of them', () => {
  const { HELP, HELP_META, HELP_SEARCH_INDEX, HELP_CUSTOM } = pageTables(library, marks);
  // The first manual is printed into the page, and the seat's chapter is shown where there is a seat.
  const [, ...others] = library.manuals;
  assert.deepEqual(
    Object.entries(HELP).map(([set, chapters]) => [set, chapters.map(({ id }) => id)]),
    others.map(({ id: set, chapters }) => [set, chapters.map(({ id }) => id).filter((id) => id !== SEAT_CHAPTER)]),
  );
  for (const [set, { tiles }] of Object.entries(HELP_META)) {
    const ids = library.manuals.find(({ id }) => id === set)!.chapters.map(({ id }) => id);
    assert.deepEqual([tiles.length, tiles.filter(({ target }) => !ids.includes(target))], [8, []]);
  }
  for (const { id } of HELP_SEARCH_INDEX.filter((record) => record.id.startsWith('help-')))
    assert.ok(HELP_CUSTOM.includes(` id="${id}"`), id);
});
