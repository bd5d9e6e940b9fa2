import assert from 'node:assert/strict';
import { test } from 'node:test';
import { behindManagement } from '../findings/tick';
import { statementsIn } from './statements';
import { SourceView } from './view';

const STATEMENTS: [name: string, code: string, ...statements: string[]][] = [
  [
    'an if with its else',
    'if(a) b(); else if(c) { d(); } else\n e(); f();',
    'if(a) b(); else if(c) { d(); } else\n e();',
    'f();',
  ],
  ['loops', 'for(;;) while(a) b(); do c(); while(d); e();', 'for(;;) while(a) b();', 'do c(); while(d);', 'e();'],
  ['braces in a value', 'int a[] = {1, 2}; { b(); } c();', 'int a[] = {1, 2};', '{ b(); }', 'c();'],
  ['labels', 'case A::B: a(); default: b();', 'case A::B:', 'a();', 'default:', 'b();'],
  [
    'directives',
    '#define A \\\n 1\nif(a)\n#ifdef B\n b();\n#endif\n c();',
    '#define A \\\n 1',
    'if(a)\n#ifdef B\n b();',
    '#endif',
    'c();',
  ],
  ['no last ";"', 'a(); b()', 'a();', 'b()'],
];
for (const [name, code, ...expected] of STATEMENTS)
  test(`statements: ${name}`, () => {
    const text = `{${code}}`;
    const found = statementsIn(text, { start: 1, end: text.length - 1 });
    assert.deepEqual(
      found.map(({ start, end }) => text.slice(start, end)),
      expected,
    );
  });

const TICKS: [name: string, tick: string, above: string][] = [
  ['none', 'if(New()) Enter();', ''],
  [
    'as a condition, and once more behind the entries',
    'if(!CheckRiskLimits()) return; Enter(); ManageOpen();',
    'if(!CheckRiskLimits()) return;',
  ],
  ['beside an entry', 'ManageRisk(); if(New()) { ManageOpen(); Enter(); }', 'ManageRisk();'],
  [
    'in a branch',
    'ManageRisk();\n#ifdef LIVE\nManageOpen();\n#endif\nEnter();',
    'ManageRisk();\n#ifdef LIVE\nManageOpen();\n#endif',
  ],
  ['behind an included engine', 'engine.OnTick(); ManageOpen();\n#include "Engine.mqh"\n', ''],
  ['behind what only closes', 'CloseOld(); ManageOpen(); Enter();', 'CloseOld(); ManageOpen();'],
  ['where it adds trades, unless they are hedges', 'CheckHedging(); ManageTrailingStop(); Enter();', 'CheckHedging();'],
  ['unless it is locked', 'if(busy) return; busy = true; ManageOpen(); Enter(); busy = false;', 'if(busy) return;'],
  [
    'unless it is locked, and unlocked early at times',
    'if(busy) return; busy = true; if(Late()) { busy = false; return; } ManageOpen(); Enter(); busy = false;',
    'if(busy) return;',
  ],
  ['unless it is turned', 'if(busy) return; busy = !busy; ManageOpen(); Enter(); busy = !busy;', 'if(busy) return;'],
  ['unless it is counted', 'if(busy) return; busy += 1; ManageOpen(); Enter(); busy -= 1;', 'if(busy) return;'],
  ['unless it is counted as it is checked', 'if(busy++) return; ManageOpen(); Enter(); busy--;', ''],
  [
    'unless it is counted by a prefix',
    'static int locks; if(locks > 0) return; ++locks; ManageOpen(); Enter(); --locks;',
    'static int locks; if(locks > 0) return;',
  ],
  [
    'unless one branch locks it',
    'if(!busy) { busy = true; } else { return; } ManageOpen(); Enter(); busy = false;',
    '',
  ],
  [
    'unless an input has it locked',
    'if(UseLock && busy) return; if(UseLock) busy = true; ManageOpen(); Enter(); if(UseLock) busy = false;',
    'if(UseLock && busy) return;',
  ],
  [
    'unless it waits for its lock',
    'while(!GlobalVariableSetOnCondition("EA", 1, 0)) Sleep(50); ManageOpen(); Enter(); GlobalVariableSet("EA", 0);',
    '',
  ],
  [
    'unless it is unlocked early in a loop',
    'if(busy) return; busy = true; do { if(Late()) { busy = false; return; } } while(false); ManageOpen(); Enter(); busy = false;',
    'if(busy) return;',
  ],
  [
    'unless it notes a time, which not each tick takes back',
    'if(last > 0) return; last = TimeCurrent(); ManageOpen(); Enter(); if(UseLock) last = 0;',
    'if(last > 0) return;',
  ],
  ['unless it is counted behind an "else"', 'if(busy) return; else ++busy; ManageOpen(); Enter(); --busy;', ''],
  ['unless functions lock it', 'if(!Lock()) return; ManageOpen(); Enter(); Unlock();', ''],
  [
    'unless a method is told to lock it',
    'if(robot.IsHeld()) return; robot.Hold(true); ManageOpen(); Enter(); robot.Hold(false);',
    'if(robot.IsHeld()) return;',
  ],
  [
    'unless it is locked behind a block that has a variable of this name',
    'if(busy) return; { bool busy = Late(); Print(busy); } TRACE busy = true; ManageOpen(); Enter(); busy = false;',
    'if(busy) return;',
  ],
  [
    'unless it is locked behind a loop that has a variable of this name',
    'if(errors > 0) return; for(int errors = 0; errors < 2; errors++) Print(errors); errors = 1; ManageOpen(); Enter(); errors = 0;',
    'if(errors > 0) return;',
  ],
  [
    "unless an object of its own locks the others'",
    'Robot one; if(one.shut) return; one.shut = true; ManageOpen(); Enter(); one.shut = false;',
    'Robot one; if(one.shut) return;',
  ],
  [
    'unless the terminal keeps it under a name that a function is given',
    'if(GlobalVariableGet(key) > 0) return; Keep(key, 1); ManageOpen(); Enter(); Keep(key, 0);',
    'if(GlobalVariableGet(key) > 0) return;',
  ],
  [
    'behind variables of a function that are named like locks',
    'if(!IsCalm(0)) return;\n#ifdef X\n#endif\nbool two[] = {true, false}, held = Late(); if(!held) return; held = true; ManageOpen(); Enter(); held = false;',
    'if(!IsCalm(0)) return;\n#ifdef X\n#endif\nbool two[] = {true, false}, held = Late(); if(!held) return; held = true; ManageOpen();',
  ],
  [
    'behind those of an object that the function has for itself',
    'Robot one; one.held = Late(); if(!one.held) return; one.held = true; ManageOpen(); Enter(); one.held = false;',
    'Robot one; one.held = Late(); if(!one.held) return; one.held = true; ManageOpen();',
  ],
  ['unless a macro locks it', 'LOCK ManageOpen(); Enter(); busy = false;', ''],
  [
    'unless the terminal keeps the lock',
    'if(!GlobalVariableSetOnCondition("EA", 1, 0)) return; ManageOpen(); Enter(); GlobalVariableSet("EA", 0);',
    '',
  ],
  [
    'unless the terminal keeps the lock until its end',
    'if(GlobalVariableCheck("EA")) return; GlobalVariableTemp("EA"); ManageOpen(); Enter(); GlobalVariableDel("EA");',
    'if(GlobalVariableCheck("EA")) return;',
  ],
  [
    'unless a function is told to lock it',
    'if(busy) return; SetBusy(true); ManageOpen(); Enter(); SetBusy(false);',
    'if(busy) return;',
  ],
  ['unless a function locks what it is given', 'if(!Take(busy)) return; ManageOpen(); Enter(); Free(busy);', ''],
  [
    'unless a state locks it',
    'if(state != Idle) return; state = Working; ManageOpen(); Enter(); if(state == Working) state = Idle;',
    'if(state != Idle) return;',
  ],
  [
    'unless it tells whose lock it is',
    'if(owner != 0) return; owner = Magic; ManageOpen(); Enter(); owner = 0;',
    'if(owner != 0) return;',
  ],
  [
    'unless errors in a row lock it',
    'ManageOpen(); if(errors > 9) return; if(Late()) { errors++; return; } Enter(); errors = 0;',
    'ManageOpen(); if(errors > 9) return;',
  ],
  [
    'unless a flag waits for the position of the order',
    'ManageOpen(); if(PositionsTotal() > 0) sent = false; if(sent) return; sent = true; Enter();',
    'ManageOpen(); if(PositionsTotal() > 0) sent = false; if(sent) return;',
  ],
  [
    'behind what is counted anew on each tick',
    'Count(); ManageOpen(); if(open > 3) return; Enter(); Count();',
    'Count(); ManageOpen(); if(open > 3) return;',
  ],
  [
    'behind the mark of a new bar that an exit takes back',
    'if(PositionsTotal() > 5) last = 0; if(bar == last) return; last = bar; ManageOpen(); Enter();',
    'if(PositionsTotal() > 5) last = 0; if(bar == last) return; last = bar; ManageOpen();',
  ],
  [
    'with the end of its lock',
    'busy = true; ManageOpen(); busy = false; Enter();',
    'busy = true; ManageOpen(); busy = false;',
  ],
  [
    'behind the mark of a new bar',
    'if(bar == last) return; last = bar; ManageOpen(); if(!Enter()) last = 0;',
    'if(bar == last) return; last = bar; ManageOpen();',
  ],
  [
    'with a flag of its own',
    'CloseHalf(); ManageOpen(); if(New()) { Enter(); halved = false; }',
    'CloseHalf(); ManageOpen();',
  ],
  [
    'unless a lock waits for the flag of an open position',
    'if(inTrade) { CloseOld(); inTrade = false; busy = false; return; } if(busy) return; busy = true; ManageOpen(); Enter(); inTrade = true;',
    'if(inTrade) { CloseOld(); inTrade = false; busy = false; return; } if(busy) return;',
  ],
];
for (const [name, tick, above] of TICKS)
  test(`what looks after open positions stays above a gate: ${name}`, () => {
    const source = new SourceView(`#define LOCK if(busy) return; busy = true;
#define TRACE Print(1);
class Robot { bool held; int orders; void Take(int count) { orders = count; } public: static bool shut; bool IsHeld() { return held; } void Hold(bool held) { this.held = held; } }; Robot robot;
bool IsCalm(int orders) { bool late = Late(), held = false; if(PositionsTotal() > 0) held = true; for(orders = 0; late; orders++); return !held; }
bool busy, halved, inTrade, sent; datetime last; long owner; int errors, open; enum State { Idle, Working }; State state;
void SetBusy(bool on) { busy = on; }
string key; void Keep(string key, double on) { GlobalVariableSet(key, on); }
bool Take(bool &lock) { if(lock) return false; lock = true; return true; }
void Free(bool &lock) { lock = false; }
void Count() { open = 0; for(int i = 0; i < PositionsTotal(); i++) open++; }
bool Lock() { if(busy) return false; busy = true; return true; }
void Unlock() { busy = false; }
void CloseHalf() { if(!halved) { r.position = 1; OrderSend(r, s); halved = true; } }
void Enter() { OrderSend(r, s); }
void CloseOld() { r.position = 1; OrderSend(r, s); }
void CheckHedging() { Enter(); }
void ManageTrailingStop() { Enter(); }
void OnTick() {${tick}}`);
    const body = source.body('OnTick')!;
    assert.equal(source.text.slice(body.start, behindManagement(source, body)), above);
  });
