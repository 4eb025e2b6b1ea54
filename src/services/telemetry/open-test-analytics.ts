import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import { gunzipSync } from "node:zlib";
import { afterAll, vi } from "vitest";

type ReceivedEvent = { event: string; properties: Record<string, unknown> };

/**
 * An analytics service that takes everything. It ends with the test file, since the client of a page
 * can't be sent elsewhere.
 */
export async function openTestAnalytics({ surveys = [] as unknown[] } = {}) {
  const received: { path: string; body: string }[] = [];
  const server = createServer((request, response) => {
    void buffer(request).then((body) => {
      const isCompressed = body[0] === 0x1f;
      const text = (isCompressed ? gunzipSync(body) : body).toString();
      received.push({ path: request.url ?? "", body: text });
      response.setHeader("Access-Control-Allow-Origin", "*");
      response.setHeader("Access-Control-Allow-Headers", "*");
      response.end(JSON.stringify({ status: "Ok", surveys }));
    });
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  afterAll(() => void server.close());

  const listEvents = (): ReceivedEvent[] =>
    received
      .filter(({ path }) => path.startsWith("/e/"))
      .flatMap(({ body }) => JSON.parse(body).batch);
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    received,
    /** All events until the named one has arrived. */
    waitForEvent: (name: string) =>
      vi.waitFor(() => {
        // The client keeps events back for some seconds, unless the page closes.
        window.dispatchEvent(new Event("pagehide"));
        const events = listEvents();
        if (!events.some(({ event }) => event === name)) throw new Error(`No "${name}" arrived.`);
        return events;
      }, 5000),
  };
}
