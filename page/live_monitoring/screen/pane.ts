import { all, byId, refill, refillList } from '../../base/dom';
import type { Html } from '../../base/html';

const IN_USE = 10_000;

/** An area whose content changes while someone looks at it. */
export class Pane {
  private readonly element: HTMLElement;
  private drawn = '';
  private used = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly id: string,
    /** A long one, without controls. */
    private readonly isList = false,
  ) {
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
    // Not "scroll": the browser itself scrolls when something comes above what is read.
    this.element.addEventListener('wheel', use, { passive: true });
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

  /** What is unchanged stays as it is, with what is selected there. Open sections stay open. */
  draw(markup: Html): void {
    const isChoosing = this.element instanceof HTMLSelectElement && this.element === document.activeElement;
    if (markup.text === this.drawn || isChoosing) return;
    this.drawn = markup.text;
    const open = all('details[open]', this.element).map(({ dataset }) => dataset.key);
    (this.isList ? refillList : refill)(this.id, markup);
    for (const section of all<HTMLDetailsElement>('details', this.element))
      section.open = open.includes(section.dataset.key);
  }
}
