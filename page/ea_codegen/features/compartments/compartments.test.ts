import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Bar, checkSource } from '../../../../tools/mql5_check';
import type { ConditionRow } from '../../../strategy/records';
import { compileStrategy } from '../../conditions/strategy';
import { conditionRow, formWith, probed, sourceWith } from '../../testing';
import standIn from '../../testing/compartments_stand_in.mqh';

const INCLUDE = '#include "VI_Dazorozoveza.mqh"';

/** What each read answers in the stand-in, which gives its arguments back. */
const READS: [Partial<ConditionRow>, answer: number][] = [
  [{ advIeRead: 'Phase', timeframe: 'H1', advIeSlot: '1' }, 33],
  [{ advIeRead: 'Direction', advIeSlot: '-9' }, -2],
  [{ advIeRead: 'Confidence', timeframe: 'H4', advIeDir: 'sell' }, 399],
  [{ advIeRead: 'ConfluenceOK', advIeDir: 'buy' }, 1],
  [{ advIeRead: 'HiVeto', advIeDir: 'buy' }, 0],
  [{ advIeRead: 'SlotNet', advIeDir: 'sell', advIeSlot: '2' }, -6],
  [{ advIeRead: 'Vote', advIeDir: 'buy', advIeSlot: '0', advIeFamily: 'TREND' }, 122],
  [{ advIeRead: 'VoteActive', advIeFamily: 'OBV' }, 1],
  [{ advIeRead: 'VolPenalty', advIeSlot: '2' }, 0.3],
  [{ advIeRead: 'SnapField', advIeField: 'OBV prev' }, 16],
  [{ advIeRead: 'SnapValid', advIeSlot: '-2' }, 1],
  [{ advIeRead: 'SupportCount' }, 3],
  [{ advIeRead: 'ResistanceCount' }, 5],
  [{ advIeRead: 'NearestSupportDist' }, 150],
  [{ advIeRead: 'NearestResistDist' }, 250],
  [{ advIeRead: 'Pattern', advIeBit: 'Evening Star' }, 1],
  [{ advIeRead: 'ATR' }, 0.25],
];

const row = (values: Partial<ConditionRow>) => conditionRow({ advType: 'compartment', advOp: '>=', ...values });

const changes = { buyExitConditions: READS.map(([values, answer]) => row({ ...values, advX: String(answer) })) };

test('each read of the market view asks the library for what its row says', async () => {
  const reads = compileStrategy(formWith(changes)).exit.BUY.parts.map(({ code }) =>
    code.replace(/^\((.*) >= .*\)$/, '$1'),
  );
  const source = sourceWith(changes);
  for (const once of [INCLUDE, 'IE_Init(false);', 'IE_Refresh();']) assert.equal(source.split(once).length, 2, once);
  const printed = await probed(
    source.replace(INCLUDE, standIn),
    reads.map((read) => `    Print("= ", ${read});`).join('\n'),
    {
      bars: Array.from({ length: 2500 }, (): Bar => [100, 100, 100, 100]),
      settings: { warmup: 2500 },
    },
  );
  assert.deepEqual(
    printed.filter((text) => text.startsWith('= ')).map((text) => Number(text.slice(2))),
    READS.map(([, answer]) => answer),
  );
});

test('without its library the source does not compile, and the message says why', async () => {
  const [first = ''] = await checkSource(sourceWith(changes).replace(INCLUDE, ''));
  assert.match(first, /IE_LIBRARY_WAS_NOT_INJECTED/);
  assert.throws(
    () => sourceWith({ sellEntryConditions: [row({ advIeRead: 'ATR', timeframe: 'D1' })] }),
    /SELL Entry Conditions, "ATR on D1".*D1 is no timeframe/,
  );
  assert.doesNotMatch(sourceWith(), /IE_/);
});
