/** Small screen text is read better enlarged: towards this width, at most three times, and not past this height. */
const WIDTH = 3200;
const HEIGHT = 6000;
const MOST = 3;

/** How many times as large a picture is read; never shrunk. */
export function scaleFor(width: number, height: number): number {
  const scale = Math.max(1, Math.min(MOST, WIDTH / width));
  return height * scale > HEIGHT ? Math.max(1, HEIGHT / height) : scale;
}
