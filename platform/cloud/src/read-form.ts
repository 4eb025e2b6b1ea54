import { ApiError, type ApiRequest } from "../../agent-server/src/http/route.ts";

const MAX_BYTES = 10_000;

export async function readForm({ body }: ApiRequest): Promise<URLSearchParams> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of body) {
    chunks.push(chunk);
    size += chunk.length;
    if (size > MAX_BYTES) throw new ApiError(413, "The form is too long.");
  }
  return new URLSearchParams(Buffer.concat(chunks).toString());
}
