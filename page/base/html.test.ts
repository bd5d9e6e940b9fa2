import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { attributes, html, raw } from './html';

test('html escapes every value and lets nested markup through', () => {
  const name = `<img src=x onerror="alert('1')">&`;
  const rows = [html`<li>${name}</li>`, html`<li>${0}${false}${null}${undefined}</li>`];
  assert.equal(
    html`<ul title="${name}"${attributes({ id: 'a"b', hidden: true, lang: false })}>${rows}${raw('<hr>')}</ul>`.text,
    `<ul title="&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt;&amp;" id="a&quot;b" hidden>` +
      `<li>&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt;&amp;</li><li>0</li><hr></ul>`,
  );
});

test('text becomes elements in one file alone', () => {
  const page = join(import.meta.dirname, '..');
  const files = readdirSync(page, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts') && !file.endsWith('dom.ts'))
    .filter((file) =>
      /\b(innerHTML|outerHTML|insertAdjacentHTML|document\.write)\b/.test(readFileSync(join(page, file), 'utf8')),
    );
  assert.deepEqual(files, []);
});
