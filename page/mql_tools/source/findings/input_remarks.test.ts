import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SWITCHES, sourceWith } from '../../../ea_codegen/testing';
import { SourceView } from '../reading/view';
import { inputRemarks } from './input_remarks';

test('a trader hears which inputs count in another unit than usual', () => {
  const remarked = (name: string) =>
    [...inputRemarks(new SourceView(sourceWith(SWITCHES[name]!)))].flatMap(([input, remark]) =>
      /pips/.test(remark) ? input : [],
    );
  assert.deepEqual(remarked('grid'), []);
  assert.deepEqual(remarked('grid in money'), ['BuyGridTier1Spacing']);
  assert.deepEqual(remarked('hedging'), ['HedgeStopLossPips']);
});
