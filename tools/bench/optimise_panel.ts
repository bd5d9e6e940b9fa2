import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { launch, openPageIn } from '../testing/browser';

const setText = readFileSync(join(import.meta.dirname, '../../page/it_config/start_presets/v7.set'), 'utf8');
const ANSWERS = {
  '/qvx/builds/lookup': { ok: true, found: true, uid: 'u', mode: 'engine', engine: 'v7' },
  '/qvx/builds/config': { ok: true, uid: 'u', mode: 'engine', engine: 'v7', config: { setText } },
};

/** Aims: at most twice the time of the preview (see engine_cards.ts); a keystroke within a frame of 16 ms. */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const browser = await launch();
  const page = await openPageIn(browser);
  const [open, keystroke] = await page.evaluate(async (answers) => {
    window.fetch = async (address) => Response.json(answers[new URL(String(address)).pathname as keyof typeof answers]);
    window.ULVR!.session = { customerId: 'c', token: 'the-token-of-the-session' };
    Object.assign(window.SA, { settings: { InpBuildUID: 'u' } });
    window.anlFinalizeLoad('report');
    const time = async (prepare: () => void, step: () => unknown) => {
      const times: number[] = [];
      for (let run = 0; run < 9; run++) {
        prepare();
        await new Promise((done) => setTimeout(done, 50));
        const start = performance.now();
        await step();
        document.body.getBoundingClientRect();
        times.push(performance.now() - start);
      }
      return times.sort((a, b) => a - b)[4]!;
    };
    const type = () => {
      const field = document.querySelector<HTMLInputElement>('[aria-label="LotSize"]')!;
      field.value += '1';
      field.dispatchEvent(new Event('input', { bubbles: true }));
    };
    return [await time(window.qvxOptClose, window.qvxOptOpen), await time(() => {}, type)] as const;
  }, ANSWERS);
  await browser.close();
  return [
    ['Open the Optimise panel with 206 inputs', open],
    ['Type into one of them', keystroke],
  ];
}
