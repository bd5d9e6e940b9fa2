import assert from 'node:assert/strict';
import { test } from 'node:test';
import { searchByWords } from './by_words';

const TEXTS = {
  Lots: 'Lot sizing depends on the stop of each trade, as 10 of 00 do.',
  Stops: 'How far the stop lies from the price of a trade.',
  Closing: 'Close all trades on the tab Trade.',
  Charts: 'An EA can trade on any chart.',
  Questions: 'Why does my EA not trade? Look at the log first, and at the lots.',
  Each: 'Each easy setup has its own place, and a trade has one, too. Do not trade what you do not know.',
  'What a code means': '10018 market closed (%)',
};
const find = searchByWords(Object.entries(TEXTS).map(([title, text]) => ({ id: title, sec: 'Manual', title, text })));

/** Each question, and what is found first. */
const cases: [question: string, first: string | undefined][] = [
  ['how do i close everything', 'Closing'],
  ['closed trades', 'Closing'],
  ['ea not trading', 'Questions'],
  // Two speak of that, and one asks it.
  ['does the ea trade', 'Questions'],
  // Nearly all speak of trades, but only one of something easy.
  ['trade easy', 'Each'],
  ['what does each of the stops do for my trade', 'Stops'],
  ['setup', 'Each'],
  ['set', undefined],
  ['stoploss', 'Stops'],
  ['closin', 'Closing'],
  ['what is 10018???', 'What a code means'],
  ['.* (market [', 'What a code means'],
  ['10:00:05 market', 'What a code means'],
  ['constructor Größe', undefined],
  ['how do i', undefined],
  ['', undefined],
];

test('a question finds what has most of its words, and common ones do not count', () => {
  for (const [question, first] of cases) assert.equal(find(question).records[0]?.title, first, question);
});

test('of the parts below one heading only the best is found, but each question', () => {
  const below = [
    'Lots, and what they cost.',
    'Lots of them.',
    'Why are the lots small? Wait.',
    'Why are lots large? Wait.',
  ];
  const records = below.map((text) => ({ id: text, sec: 'Manual', title: 'Money', text }));
  const found = searchByWords(records)('lots').records.map(({ text }) => text);
  assert.deepEqual(found, [...below.slice(2), below[0]]);
});

test('the words that were found are marked whole', () => {
  const { words } = find('ea lots closing');
  assert.deepEqual('Each EA closes 2 lots, not a slot'.match(words), ['EA', 'closes', 'lots']);
});
