import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';

const css = readFileSync(join(import.meta.dirname, 'styles/tokens.css'), 'utf8');
const palette = (start: string): Record<string, string> => {
  const block = css.slice(css.indexOf(start)).split('}')[0]!;
  return Object.fromEntries([...block.matchAll(/--([\w-]+): (#\w{6})/g)].map(([, name, value]) => [name, value]));
};

/** Relative luminance and contrast as web accessibility reckons them. */
function luminance(colour: string): number {
  const [r, g, b] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(colour.slice(at, at + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * r! + 0.7152 * g! + 0.0722 * b!;
}
const contrast = (a: string, b: string): number => {
  const [dark, light] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (light! + 0.05) / (dark! + 0.05);
};

const GROUNDS = ['ground', 'surface', 'sunken', 'hover'];
const TONES = ['green', 'red', 'amber', 'blue', 'pink', 'violet', 'grey'];
const PAIRS: [text: string, grounds: string[], least: number][] = [
  ['text', [...GROUNDS, 'accent-soft', ...TONES.map((tone) => `${tone}-soft`)], 4.5],
  ['muted', GROUNDS, 4.5],
  ['accent', ['ground', 'surface', 'sunken', 'accent-soft'], 4.5],
  ['on-accent', ['accent', 'accent-hover'], 4.5],
  ['edge', ['ground', 'surface', 'sunken'], 3],
  ['focus', GROUNDS, 3],
  ...TONES.flatMap((tone): typeof PAIRS => [
    [`${tone}-text`, ['surface', 'ground', 'hover', `${tone}-soft`], 4.5],
    [`${tone}-mark`, ['surface', `${tone}-soft`], 3],
  ]),
];

for (const [theme, start] of [
  ['light', ':root,'],
  ['dark', '[data-theme="dark"]'],
] as const)
  test(`colours can be told apart in the ${theme} theme`, () => {
    const colours = palette(start);
    const weak = PAIRS.flatMap(([name, grounds, least]) =>
      grounds.map((ground) => ({
        pair: `${name} on ${ground}`,
        is: contrast(colours[name]!, colours[ground]!),
        least,
      })),
    ).filter(({ is, least }) => !(is >= least));
    assert.deepEqual(
      weak.map(({ pair, is }) => `${pair}: ${is.toFixed(2)}`),
      [],
    );
  });
