import { type Html, html } from '../../../base/html';
import type { Picture } from '../picture';
import { area, bar, level, line, type Point, picture, stairs, words } from './chart';

const WIN = 'var(--green-mark)';
const LOSS = 'var(--red-mark)';
const PRICE = 'var(--accent)';

const zone = (y: number): Html => bar([0, y], 510, 12, 'var(--accent-soft)');

const ZONES = picture(
  214,
  ...[170, 108, 70, 14].map(zone),
  words([518, 24], 'Target'),
  words([518, 80], 'Price zone'),
  words([518, 118], 'Price zone'),
  level(142, 'Entry'),
  words([518, 180], 'Price zone'),
  stairs(
    [
      [30, 190],
      [146, 142],
      [262, 126],
      [392, 88],
    ],
    486,
  ),
  words([34, 207], 'Stop', LOSS),
  line(
    [
      [30, 142],
      [64, 126],
      [92, 154],
      [146, 110],
      [180, 130],
      [262, 60],
      [310, 98],
      [392, 34],
      [424, 56],
      [486, 20],
    ],
    PRICE,
  ),
);

const SENTREL = picture(
  200,
  level(12, 'Target'),
  level(112, 'Entry'),
  stairs(
    [
      [30, 162],
      [250, 102],
      [346, 74],
    ],
    462,
  ),
  words([34, 180], 'Stop', LOSS),
  words([256, 130], 'beyond the entry', LOSS),
  words([352, 92], 'behind the last swing', LOSS),
  line(
    [
      [30, 112],
      [74, 94],
      [110, 132],
      [168, 74],
      [200, 92],
      [250, 40],
      [290, 66],
      [346, 24],
      [384, 50],
      [420, 30],
      [462, 74],
    ],
    PRICE,
  ),
);

/** Equity and the highest that it has reached; six pixels are one percent. */
const EQUITY: Point[] = [
  [0, 86],
  [60, 60],
  [100, 82],
  [180, 30],
  [225, 62],
  [270, 44],
  [330, 92],
  [370, 78],
  [430, 115.5],
  [510, 115.5],
];
const HIGHEST: Point[] = [
  [0, 86],
  [60, 60],
  [134, 60],
  [180, 30],
  [510, 30],
];
const below = (percent: number): Point[] => HIGHEST.map(([x, y]) => [x, y + 6 * percent]);

const FLOOR = picture(
  178,
  area([...below(7.5), ...below(14.25).reverse()], 'var(--amber-soft)'),
  line(HIGHEST, 'var(--line)'),
  line(below(14.25), LOSS),
  line(EQUITY, PRICE),
  words([518, 34], 'Highest'),
  words([518, 58], 'Full size'),
  words([518, 99], 'Smaller'),
  words([518, 120], 'All closed', LOSS),
);

/** In multiples of what a trade risks. They add up to zero. */
const TWENTY_TRADES = [0.1, 0.2, -1, 0.1, 0.3, 0.1, 0.7, -1, 0.2, 0.1, -1, 0.2, 1.4, 0.1, -1, 0.2, 0.1, 0.9, -1, 0.3];

const SMALL_WINS = picture(
  118,
  ...TWENTY_TRADES.map((result, at) => {
    const height = Math.abs(result) * 44;
    return bar([at * 30 + 4, result < 0 ? 70 : 70 - height], 20, height, result < 0 ? LOSS : WIN);
  }),
  html`<path d="M0 70H600" stroke="var(--muted)"/>`,
  words([390, 20], '+1.4'),
  words([90, 112], '−1'),
);

const SCALPER = picture(
  74,
  words([0, 20], 'A win'),
  bar([110, 6], 2.7 * 11, 20, WIN),
  words([148, 20], '$2.70'),
  words([0, 58], 'A stopped buy'),
  bar([110, 44], 37.5 * 11, 20, LOSS),
  words([530, 58], '$37.50'),
);

const drawn = (drawing: Html): Picture => ({ width: 665, drawing });

export const PICTURES: Record<string, Picture> = {
  guide_zones: drawn(ZONES),
  guide_sentrel: drawn(SENTREL),
  guide_floor: drawn(FLOOR),
  guide_small_wins: drawn(SMALL_WINS),
  guide_scalper: drawn(SCALPER),
};
