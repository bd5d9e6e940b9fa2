import { byId, refill } from '../../base/dom';
import type { Html } from '../../base/html';

const IN_USE = 10_000;

/** An area whose content changes while someone looks at it. */
export class Pane {
  private readonly element: HTMLElement;
  private drawn = '';
  private used = Number.NEGATIVE_INFINITY;
  private top = 0;

  constructor(private readonly id: string) {
    this.element = byId(id)!;
    const use = () => {
      this.used = performance.now();
    };
    this.element.addEventListener('pointerdown', use);
    this.element.addEventListener('keydown', use);
    // New content below a resting pointer is told as a movement, too: by nothing.
    this.element.addEventListener('pointermove', ({ movementX, movementY }) => {
      if (movementX || movementY) use();
    });
    this.element.addEventListener('scroll', () => {
      if (this.element.scrollTop !== this.top) use();
    });
  }

  get isScrolled(): boolean {
    return this.element.scrollTop > 0;
  }

  /** It stands still for a while after it was last used: how long yet, in milliseconds. */
  get rest(): number {
    return Math.max(0, this.used + IN_USE - performance.now());
  }

  toTop(): void {
    this.element.scrollTop = 0;
  }

  /** What is unchanged stays as it is, with its open sections and what is selected there. */
  draw(markup: Html): void {
    if (markup.text === this.drawn || this.element === document.activeElement) return;
    this.drawn = markup.text;
    refill(this.id, markup);
    this.top = this.element.scrollTop;
  }
}
