/** Hands each answer to one call of `next`, whether the answer or the call comes first. */
export class Answers<T> {
  private readonly given: T[] = [];
  private readonly waiting: ((answer: T) => void)[] = [];

  add(answer: T): void {
    const receive = this.waiting.shift();
    if (receive) receive(answer);
    else this.given.push(answer);
  }

  next(): Promise<T> {
    return new Promise((receive) => {
      if (this.given.length) receive(this.given.shift()!);
      else this.waiting.push(receive);
    });
  }
}
