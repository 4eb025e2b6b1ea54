import type { Readable } from "node:stream";
import { readBytes } from "../../../server-kit/src/http/read-text.ts";
import { DroppedConnection } from "../../../server-kit/src/http/serve-api.ts";

const MAX_EVENT_BYTES = 5_000_000;
const MAX_ARRIVING_BYTES = 100_000_000;

/**
 * Reads events that are still unsigned: anybody may send some, and let them never end. When too much of
 * them is here, the one that has taken longest so far is cut off, since honest ones take moments.
 */
export function openArrivingEvents(maxBytes = MAX_ARRIVING_BYTES) {
  /** How much of each is here, the oldest first. */
  const sizes = new Map<Readable, number>();
  let total = 0;

  function forget(body: Readable): void {
    total -= sizes.get(body) ?? 0;
    sizes.delete(body);
  }

  async function* counted(body: Readable): AsyncGenerator<Buffer> {
    for await (const chunk of body as AsyncIterable<Buffer>) {
      const before = sizes.get(body);
      if (before === undefined) throw new DroppedConnection();
      // What is above the limit isn't kept.
      const size = Math.min(before + chunk.length, MAX_EVENT_BYTES);
      sizes.set(body, size);
      total += size - before;
      for (const oldest of sizes.keys()) {
        if (total <= maxBytes) break;
        forget(oldest);
        oldest.destroy(new DroppedConnection());
      }
      yield chunk;
    }
  }

  return {
    async read(body: Readable): Promise<Buffer> {
      sizes.set(body, 0);
      try {
        return await readBytes(counted(body), MAX_EVENT_BYTES);
      } finally {
        forget(body);
      }
    },
  };
}
