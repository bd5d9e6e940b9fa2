/** One end of the line between a window's two worlds: the page's own, and the bridge script's. */
interface Link {
  /** Makes a value ready to be sent. */
  lend(value: unknown): unknown;
  send(message: object): any;
  onMessage(handler: (message: any) => void): void;
}

/**
 * One end of the line between the two worlds, which share the document but no JavaScript objects. They talk through
 * events on an element that only they hold. Records, lists, byte arrays and errors are copied by the events
 * themselves; functions and promises stay where they are and are lent as numbered proxies.
 *
 * Sent to the browser as text, so it uses nothing but its parameters and the browser's globals.
 */
export function openLink(element: EventTarget, secret: string, inbox: string, outbox: string): Link {
  const lent: ((...args: unknown[]) => unknown)[] = [];
  const promised = new Map<number, { resolve(value: unknown): void; reject(error: unknown): void }>();
  let lastPromise = 0;
  let answer: any;
  let other: (message: any) => void = () => {};

  const send = (message: object): any => {
    answer = undefined;
    element.dispatchEvent(new CustomEvent(outbox, { detail: message }));
    return answer;
  };
  const isRecord = (value: any) =>
    value !== null && typeof value === 'object' && Object.getPrototypeOf(value) === Object.prototype;
  const each = (value: any, change: (item: unknown) => unknown): unknown => {
    if (Array.isArray(value)) return value.map(change);
    if (!isRecord(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, change(item)]));
  };

  const lendPromise = (promise: Promise<unknown>) => {
    const id = ++lastPromise;
    const settle = (message: object, moved: ArrayBuffer[] = []) =>
      postMessage({ [secret]: outbox, settle: id, ...message }, '*', moved);
    promise.then(
      (result) => settle({ result: lend(result) }, result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []),
      (error) => settle({ error }),
    );
    return { lentPromise: id };
  };
  const lend = (value: unknown): unknown => {
    if (typeof value === 'function') return { lentFunction: lent.push(value as any) - 1 };
    return value instanceof Promise ? lendPromise(value) : each(value, lend);
  };
  const borrow = (value: any): unknown => {
    if (isRecord(value) && 'lentFunction' in value)
      return (...args: unknown[]) => {
        const reply = send({ call: value.lentFunction, args: args.map(lend) });
        if ('error' in reply) throw reply.error;
        return borrow(reply.result);
      };
    if (isRecord(value) && 'lentPromise' in value)
      return new Promise((resolve, reject) => promised.set(value.lentPromise, { resolve, reject }));
    return each(value, borrow);
  };
  const call = (index: number, args: unknown[]) => {
    try {
      return { result: lend(lent[index]!(...args.map(borrow))) };
    } catch (error) {
      return { error };
    }
  };

  element.addEventListener(inbox, (event) => {
    const message = (event as CustomEvent).detail; // Read once: each reading copies.
    if ('answer' in message) answer = message.answer;
    else if ('call' in message) send({ answer: call(message.call, message.args) });
    else other({ ...message, value: borrow(message.value) });
  });
  // Results come as window messages, which can move a byte array instead of copying it. The page's own listeners,
  // added later, never see them.
  addEventListener('message', (event) => {
    if (event.data?.[secret] !== inbox) return;
    event.stopImmediatePropagation();
    const { settle, error, result } = event.data;
    const promise = promised.get(settle);
    promised.delete(settle);
    if ('error' in event.data) promise?.reject(error);
    else promise?.resolve(borrow(result));
  });
  return {
    lend,
    send,
    onMessage: (handler) => {
      other = handler;
    },
  };
}
