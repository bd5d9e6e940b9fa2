import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Place, SourceView } from '../reading/view';
import { orderMagic } from './magic';
import { whyNoGate } from './tick';
import { doesOpen } from './trading';

const EVENTS: [name: string, code: string, leak?: string][] = [
  ['the timer only shows something', 'void OnTimer() { Comment(Profit()); }'],
  ['the timer deletes an order', 'void OnTimer() { r.order = 5; OrderSend(r, s); }'],
  ['the timer runs OnTick', 'void OnTimer() { OnTick(); }'],
  [
    "the timer runs a class's OnTick",
    'class C { void OnTick() { trade.Buy(1); } }; void OnTimer() { c.OnTick(); }',
    'OnTimer',
  ],
  [
    "through a class's functions",
    'class C { void OnTimer(); void Enter(); };\nvoid C::Enter() { trade.Buy(1); }\nvoid C::OnTimer() { Enter(); }\nvoid OnTimer() { c.OnTimer(); }',
    'OnTimer',
  ],
  ['the terminal calls back an included class', 'void OnTrade() { ExtExpert.OnTrade(); }'],
  ['a closed trade is followed by a new one', 'void OnTrade() { if(Lost()) trade.Sell(2); }', 'OnTrade'],
];
for (const [name, code, leak] of EVENTS)
  test(`whether OnTick can hold new trades back: ${name}`, () => {
    const found = whyNoGate(new SourceView(`${code}\nvoid OnTick() { trade.Buy(1); }`));
    assert.equal(found, leak && `the source also opens trades in ${leak}, where nothing would hold them back`);
  });

const MAGIC: [name: string, code: string, magic?: string][] = [
  ['an input that no order gets', 'input int Magic = 1;\nint Mine() { return Count(Magic); }'],
  ['the number of trades by hand', 'input int Magic = 0;\nvoid OnTick() { request.magic = Magic; }'],
  ['a constant', '#define EA_MAGIC (5 + 1)\nvoid OnTick() { request.magic = EA_MAGIC; }', 'EA_MAGIC'],
  [
    'behind a long part that is commented out',
    `/*${' '.repeat(200_000)}*/ ulong Magic = 1; void OnTick() { r.magic = Magic; }`,
    'Magic',
  ],
  [
    'two for two sides',
    'input int MagicBuy = 1, MagicSell = 2;\nint OnInit() { a.SetExpertMagicNumber(MagicBuy); b.SetExpertMagicNumber(MagicSell); }',
  ],
  [
    'handed over to a class',
    'input long Magic = 1;\nclass C { long m_magic; int Start(long magic) { m_magic = magic; trade.SetExpertMagicNumber(m_magic); } };\nint OnInit() { return c.Start(Magic); }',
    'Magic',
  ],
  [
    'two handed over to a function',
    'input int Magic = 1, MagicGrid = 2;\nvoid Send(int magic) { request.magic = magic; }\nvoid OnTick() { Send(Magic); Send(MagicGrid); }',
  ],
  [
    "the terminal's own class",
    'ulong Expert_MagicNumber = 7;\nint OnInit() { if(!ExtExpert.Init(Symbol(), Period(), true, Expert_MagicNumber)) return 1; }',
    'Expert_MagicNumber',
  ],
];
for (const [name, code, magic] of MAGIC)
  test(`the number on all orders: ${name}`, () => assert.equal(orderMagic(new SourceView(code)), magic));

test('a call is followed through any number of functions', () => {
  const chain = Array.from({ length: 20_000 }, (_, n) => `void F${n}() { F${n + 1}(); }`).join('\n');
  const source = new SourceView(`${chain}\nvoid F20000() { OrderSend(request, result); }`);
  assert.ok(doesOpen(source, source.body('F0') as Place));
});
