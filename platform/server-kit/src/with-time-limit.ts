/**
 * Aborts with the signal, or when the time is over. Node 20 forgets an `AbortSignal.timeout` of which
 * only an `AbortSignal.any` knows, and whoever waits for it would wait for ever.
 */
export function withTimeLimit(signal: AbortSignal, limitMs: number): AbortSignal {
  const limit = new AbortController();
  const end = () => limit.abort(new DOMException("The time is over.", "TimeoutError"));
  setTimeout(end, limitMs).unref();
  return AbortSignal.any([signal, limit.signal]);
}
