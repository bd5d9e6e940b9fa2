import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SourceView } from '../reading/view';
import { blockedIn, setBlocked } from './gates';

const gated = `input bool BlockBadDays = true;  // Block losing days: Mon,Fri
input string BlockedHoursStr = "3,14";  // Comma-separated hours to block
// int _bh[]={9};
void CheckBuyEntry() { if(BlockBadDays) { int _bd[]={1,5}; // Mon,Fri
 int _bh[] = { 3, 14 }; } }
void CheckSellEntry() { int _bd[]={1,5}; int _bh[]={3,14}; }`;

test('the lists of all gates change together, with what the trader reads', () => {
  const source = new SourceView(gated);
  assert.deepEqual([blockedIn(source, 'hours'), blockedIn(source, 'days')], ['3,14', '1,5']);
  assert.equal(
    setBlocked(setBlocked(source, 'hours', '7'), 'days', '2').text,
    `input bool BlockBadDays = true;  // Block losing days: Tue
input string BlockedHoursStr = "7";  // Comma-separated hours to block
// int _bh[]={9};
void CheckBuyEntry() { if(BlockBadDays) { int _bd[]={2}; // Tue
 int _bh[] = {7}; } }
void CheckSellEntry() { int _bd[]={2}; int _bh[]={7}; }`,
  );
  const none = setBlocked(source, 'days', '');
  assert.match(none.text, /_bd\[\]=\{-1\}; \/\/ none/);
  assert.equal(blockedIn(none, 'days'), '');
  assert.equal(setBlocked(none, 'days', '1,5').text, gated);
});

test('a source without gates', () => {
  const source = new SourceView('void OnTick() { }');
  assert.equal(blockedIn(source, 'hours'), undefined);
  assert.equal(setBlocked(source, 'days', '1').text, source.text);
});
