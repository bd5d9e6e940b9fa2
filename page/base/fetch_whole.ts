/**
 * Fetches an answer to its end. `limit`, in milliseconds, counts only while nothing arrives: a large file may take its
 * time. Without one the other side may be silent for as long as the connection stands.
 */
export async function fetchWhole(address: string, init: RequestInit = {}, limit?: number): Promise<Response> {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    if (limit) timer = setTimeout(() => silence.abort(new Error(`no answer within ${limit / 1000} s`)), limit);
  };
  const signal = init.signal ? AbortSignal.any([silence.signal, init.signal]) : silence.signal;
  wait();
  try {
    const answer = await fetch(address, { ...init, signal });
    if (!answer.body) return answer;
    const arriving = new TransformStream<Uint8Array, Uint8Array>({
      transform(part, whole) {
        wait();
        whole.enqueue(part);
      },
    });
    return new Response(await new Response(answer.body.pipeThrough(arriving)).blob(), answer);
  } finally {
    clearTimeout(timer);
  }
}
