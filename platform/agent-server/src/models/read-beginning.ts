/** What a body says within these limits. The rest is left, however much it is. */
export async function readBeginning(
  body: ReadableStream<Uint8Array> | null,
  { maxLength, withinMs }: { maxLength: number; withinMs: number },
): Promise<string> {
  if (!body) return "";
  const reader = body.getReader();
  const stop = () => void reader.cancel().catch(() => {});
  const timer = setTimeout(stop, withinMs);
  const decoder = new TextDecoder();
  let text = "";
  try {
    while (text.length < maxLength) {
      const { done, value } = await reader.read();
      if (done) break;
      text += decoder.decode(value, { stream: true });
    }
  } finally {
    clearTimeout(timer);
    stop();
  }
  return text.slice(0, maxLength);
}
