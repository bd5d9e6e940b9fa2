import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { makeTerminal } from '../../../tools/terminal/data_folder';
import { findTerminals } from '../../terminal_discovery/search';
import { scanCharts } from './scan';

const root = mkdtempSync(join(tmpdir(), 'scan-'));
after(() => rmSync(root, { recursive: true }));

const UID = 'build-0001';
const chart = (name: string, { path = `Experts\\Own\\${name}.ex5`, uid = UID } = {}) =>
  `<chart>
symbol=US30.cash
<window>
<expert>
name=Inner
path=Experts\\Inner.ex5
</expert>
</window>
<expert>
name=${name}
path=${path}
expertmode=5
<inputs>
=
InpBuildUID=${uid}
InpText=a=b
</inputs>
</expert>
</chart>
`;

test('a scan finds the builds on the present charts, whatever else lies there', () => {
  const dir = makeTerminal(root);
  const [terminal] = findTerminals({ platform: 'linux', home: root, env: {} }, [dir]);
  const write = (file: string, content: string | Buffer) => {
    mkdirSync(dirname(join(dir, file)), { recursive: true });
    writeFileSync(join(dir, file), content);
  };
  const scan = (later = 3_600_000) => scanCharts([terminal!], Date.now() + later);
  const found = () => scan().charts.map(({ name, uid }) => `${name} ${uid}`);
  const charts = 'MQL5/Profiles/Charts';
  write(`${charts}/Default/chart01.chr`, Buffer.from(`\uFEFF${chart('Marked')}`, 'utf16le'));
  write(`${charts}/Default/CHART2.CHR`, Buffer.from(chart('Café').replaceAll('\n', '\r\n'), 'latin1'));
  write(`${charts}/Default/chart03.chr`, chart('Known', { uid: '' }));
  write('MQL5/Files/QV-Roruduzev/Known.manifest.json', '{"build_uid":"manifest-01","release":"1.90"}');
  write('MQL5/Files/QV-Roruduzev/Marked.manifest.json', 'damaged');
  const others: Record<string, string> = {
    'chart04.chr': chart('Foreign', { uid: '' }),
    'chart05.chr': chart('Short', { uid: 'build-001' }),
    'chart06.chr': chart('Above', { path: 'Experts\\..\\..\\x.ex5' }),
    'chart07.chr': chart('Script', { path: 'Scripts\\x.ex5' }),
    'chart08.chr': chart('Half').slice(0, -20),
    'chart09.chr': '',
    'order.wnd': chart('Window'),
  };
  for (const [name, text] of Object.entries(others)) write(`${charts}/Default/${name}`, text);
  mkdirSync(join(dir, charts, 'Default/chart10.chr'));
  assert.deepEqual([scan().fault, /chart\d+\.chr is just being saved/.test(scan(0).fault)], ['', true]);
  write(`${charts}/Euro/chart01.chr`, chart('Euro'));
  assert.deepEqual(found().sort(), [`Café ${UID}`, 'Known manifest-01', `Marked ${UID}`]);
  const releaseOf = (name: string) => scan().charts.find((found) => found.name === name)!.release;
  assert.equal(releaseOf('Known'), '', 'the trader has put this engine into a folder of his own');
  write(`${charts}/Default/chart03.chr`, chart('Known', { uid: '', path: 'Experts\\QV-Roruduzev\\Known.ex5' }));
  assert.equal(releaseOf('Known'), '1.90');
  const { symbol, rel, rights, inputs } = scan().charts[0]!;
  assert.deepEqual([symbol, rel, rights], ['US30.cash', ['Experts', 'Own'], 'expertmode=5']);
  assert.deepEqual(inputs, [
    ['InpBuildUID', UID],
    ['InpText', 'a=b'],
  ]);

  write('config/terminal.ini', '[Window]\nProfileLast=Default\n');
  write('config/common.ini', '[Charts]\r\nProfileLast=Euro\r\n');
  assert.deepEqual(found(), [`Euro ${UID}`]);
  write('config/common.ini', 'ProfileLast=gone');
  assert.equal(found().length, 3, 'the other file names it');
  renameSync(join(dir, 'config'), join(dir, 'Config'));
  assert.equal(found().length, 3, 'older terminals write it in other letters');
  rmSync(join(dir, 'Config'), { recursive: true });
  utimesSync(join(dir, charts, 'Default'), 1, 1);
  assert.deepEqual(found(), [`Euro ${UID}`], 'the one that changed last');
});
