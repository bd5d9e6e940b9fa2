import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Markup } from '../../page/app_shell/pages';
import { html } from '../../page/base/html';
import { printDocument } from './document';

const risk: Markup = { pages: { 'page-risk': () => html`<p id="loss"></p>` } };
const twins: [name: string, second: Markup, fault: string][] = [
  ['a page', { pages: { 'page-risk': () => html`` } }, '#page-risk'],
  ['an element of a dialog', { layers: () => html`<div id="loss"></div>` }, '#loss'],
];
for (const [name, second, fault] of twins)
  test(`two features that write ${name} are both named`, () => {
    assert.throws(() => printDocument({ risk, lab: second }), { message: `${fault} has two writers: risk and lab` });
  });
