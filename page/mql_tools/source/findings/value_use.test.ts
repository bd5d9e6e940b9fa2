import assert from 'node:assert/strict';
import { test } from 'node:test';
import { useOfValue } from './value_use';

/** Each line calls `F`, once. */
const CASES: Record<'figure' | 'success' | 'none', string[]> = {
  figure: [
    'if(F(14) < 30) Buy();',
    'if(F() > -100) Buy();',
    'lots = (low + 1) * bot.F();',
    'lots = type == 1 ? (double)F() : 0;',
    'Buy(Lots, Less(0, F(1)));',
  ],
  success: [
    'if(!F()) return;',
    'if(signal && F()) last = 1;',
    'if(F() && Other()) Print(1);',
    'if(F() > 0) Print(1);',
    'if(F() == false) Print(1);',
    'if(F() == TRADE_RETCODE_DONE) Print(1);',
    'if(F() != ERR_SUCCESS) Print(1);',
    'while(!F() && tries++ < 3) Sleep(9);',
    'RETRY(3, F());',
    'ticket = F();',
    'count += bots[i].F();',
    'return Robot::Instance().F();',
    'for(int i = 0; i < 9 && !F(i); i++) Print(i);',
  ],
  none: [
    'if(a == 1 && (b || c)) F(); else return;',
    'if(a) b = 1; else F();',
    'switch(mode) { case Mode::A: F(); }',
    'for(int i = 0; i < 9; i += 2) F(i);',
    'lots = 1, F();',
    '(void)F();',
    'Robot::Instance().F();',
    'bots[Index(i)].F();',
    'lots = 1;\n#ifdef LIVE\nF();\n#endif',
  ],
};
for (const [use, lines] of Object.entries(CASES))
  for (const line of lines)
    test(`what a value is used for: ${use} in ${line}`, () => {
      const start = line.search(/\bF\(/);
      const found = useOfValue(line, { start, bracket: start + 1 }, (name) => (name === 'lots' ? 'double' : 'int'));
      assert.equal(found ?? 'none', use);
    });
