/** The same answer, of which `onBytes` learns how much has arrived. Once it throws, nothing more is read. */
export function withCount(response: Response, onBytes: (count: number) => void): Response {
  if (!response.body) return response;
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      onBytes(chunk.length);
      controller.enqueue(chunk);
    },
  });
  const { status, statusText, headers } = response;
  return new Response(response.body.pipeThrough(counted), { status, statusText, headers });
}
