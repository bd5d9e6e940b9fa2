import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CARDS } from '.';
import { printCard } from './markup';
import { inputsOf } from './model';
import { tipOf } from './tips';

const start = (style: string, name: string) =>
  Number(inputsOf(CARDS.find((card) => card.style === style)!).find((row) => row.name === name)!.start);

test('every input is explained, and each of several books by its own name', () => {
  assert.deepEqual(
    CARDS.flatMap(inputsOf).flatMap(({ name }) => (tipOf(name) ? [] : name)),
    [],
  );
  assert.match(tipOf('Inp_MTF_En_M30')!, /the M30 book/);
  assert.notEqual(tipOf('Inp_V3_PHG_Mask_H1'), tipOf('Inp_V3_PHG_Mask'));
});

test('every panel is explained that neither a master switch nor a description explains', () => {
  const panels = CARDS.flatMap(({ sections }) => sections.flatMap((section) => section.panels));
  assert.deepEqual(
    panels.filter(({ tip, master, about }) => !tip && !master && !about).map(({ title }) => title),
    [],
  );
});

test('the words of every input tell its MetaTrader name', () => {
  for (const card of CARDS) {
    const markup = printCard(card).text;
    const names = inputsOf(card).map(({ name }) => name);
    assert.deepEqual(
      names.filter((name) => !markup.includes(`title="${name}"`)),
      [],
    );
  }
});

test('start values let the protections act that ship on', () => {
  for (const name of ['Inp_V3_BRK_PreSec', 'Inp_QuoteGuard_MaxAgeSec', 'Inp_QuoteGuard_MaxDevPts'])
    assert.ok(start('v3', name) > 0, name);
  for (const name of ['BuySL_Width', 'SellSL_Width', 'W4_MaxStopPctOfPrice', 'HaltAfterRejects'])
    assert.ok(start('v5', name) > 0, name);
});
