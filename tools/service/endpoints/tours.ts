import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Endpoint, json } from '../reply';

const TOURS = [
  'quick-tour',
  'custom-build',
  'analyser',
  'strategy-lab',
  'intelligent-trading-v3',
  'intelligent-trading-v4',
  'intelligent-trading-v5',
  'intelligent-trading-v6',
  'intelligent-trading-v7',
];

/** A second of a moving line stands for every tour. */
const video = readFileSync(join(import.meta.dirname, '../walkthrough.mp4'));
const sha256 = createHash('sha256').update(video).digest('hex');

export const tours: Endpoint = () => ({
  'GET /tours/manifest.json': () => {
    const entryOf = (id: string) => ({ v: sha256.slice(0, 8), file: `${id}.mp4`, bytes: video.length, sha256 });
    return json({ schema: 1, tours: Object.fromEntries(TOURS.map((id) => [id, entryOf(id)])) });
  },
  'GET /tours/*': ({ path }) =>
    TOURS.some((id) => path === `/tours/${id}.mp4`) ? { status: 200, type: 'video/mp4', body: video } : undefined,
});
