import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sourceWith } from '../../ea_codegen/testing';
import { whyWithoutEffect } from './effect';
import { SourceView } from './view';

const generated = (changes: Parameters<typeof sourceWith>[0]) => new SourceView(sourceWith(changes));

const cases: [what: string, source: SourceView, name: string, why: RegExp | undefined][] = [
  ['a lot size beside a risk', generated({ riskPerTradePct: 1 }), 'LotSize', /RiskPerTradePct/],
  ['a fixed lot size', generated({ riskPerTradePct: 0 }), 'LotSize', undefined],
  ['a stop that is switched off', generated({ useBuySL: false }), 'BuyStopLoss', /Nothing in this source/],
  ['a stop that is on', generated({ useBuySL: false }), 'SellStopLoss', undefined],
  ['no such input', generated({}), 'MaxSpread', undefined],
  ['in branches', new SourceView('#ifdef A\ninput int B = 1;\n#else\ninput int B = 2; // B\n#endif'), 'B', /Nothing/],
  ['own files read it', new SourceView('#include "rules.mqh"\ninput int B = 1;'), 'B', undefined],
];
for (const [what, source, name, why] of cases)
  test(`effect of an input: ${what}`, () => assert.match(whyWithoutEffect(source, name) ?? '', why ?? /^$/));
