import { createHash } from 'node:crypto';
import { type Endpoint, json } from '../reply';
import { sampleVideos } from '../sample_videos';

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

export const tours: Endpoint = () => ({
  'GET /tours/manifest.json': async () => {
    const entries = [...(await sampleVideos(TOURS))].map(([id, video]) => {
      const sha256 = createHash('sha256').update(video).digest('hex');
      return [id, { v: sha256.slice(0, 8), file: `${id}.mp4`, bytes: video.length, sha256 }];
    });
    return json({ schema: 1, tours: Object.fromEntries(entries) });
  },
  'GET /tours/*': async ({ path }) => {
    const body = (await sampleVideos(TOURS)).get(path.slice('/tours/'.length).replace(/\.mp4$/, ''));
    return body && { status: 200, type: 'video/mp4', body };
  },
});
