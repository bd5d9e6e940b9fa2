/** Diagrams of how an engine is meant to behave. Their prices and results are invented. */
import { type Html, html } from '../../../base/html';

/** In pixels, from the upper left corner. */
export type Point = readonly [x: number, y: number];
type Anchor = 'start' | 'middle' | 'end';

const WIDTH = 600;

export const picture = (height: number, ...parts: Html[]): Html =>
  html`<svg style="display: block; width: 100%" viewBox="0 0 ${WIDTH} ${height}" font-size="13">${parts}</svg>`;

export const words = (at: Point, text: string, colour = 'var(--muted)', anchor: Anchor = 'start'): Html =>
  html`<text x="${at[0]}" y="${at[1]}" fill="${colour}" text-anchor="${anchor}">${text}</text>`;

export const line = (points: readonly Point[], colour: string, width = 2): Html =>
  html`<polyline points="${points.join(' ')}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linejoin="round"/>`;

export const area = (points: readonly Point[], colour: string): Html =>
  html`<polygon points="${points.join(' ')}" fill="${colour}"/>`;

export const bar = ([x, y]: Point, width: number, height: number, colour: string): Html =>
  html`<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${colour}"/>`;

/** A price that stays in force across the picture, and its name at the right edge. */
export const level = (y: number, name: string): Html =>
  html`<path d="M0 ${y}H510" stroke="var(--muted)" stroke-dasharray="4 4"/>${words([518, y + 4], name)}`;

/** A stop that stands still until it is moved. */
export const stairs = (points: readonly Point[], end: number): Html =>
  line(
    points.flatMap(([x, y], at): Point[] => [
      [x, y],
      [points[at + 1]?.[0] ?? end, y],
    ]),
    'var(--red-mark)',
  );
