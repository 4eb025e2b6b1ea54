/*
 * Drives a test server through its control addresses and checks that an ordinary client then sees
 * what was set: changed answers, faults that wear off, and frames put into a stream. The steps
 * build on one another, since the event count and the sequence numbers carry over from one to the
 * next.
 */
import { expect, test } from "vitest";
import { eventually, openTestServer } from "../open-test-server.ts";

test("plays states, faults and frames, and tells what was asked", async () => {
  const server = await openTestServer({ control: true });
  const put = (path: string, body: unknown) =>
    server.ask("PUT", `/api/stand-in/${path}`, { body: JSON.stringify(body) });
  const { id } = await server.start();

  await put("state", {
    server_info: { version: null, execution_runtime: "docker" },
    conversations: { [id]: { sandbox_status: "MISSING" } },
  });
  const info = await (await server.ask("GET", "/server_info")).json();
  expect(info).toMatchObject({ execution_runtime: "docker" });
  // A null in the played state takes the field out of the answer; a field that was merely null
  // would fail this check.
  expect(info).not.toHaveProperty("version");
  const { items } = await server.client.searchConversations({});
  expect(items).toMatchObject([{ id, sandbox_status: "MISSING" }]);

  const count = `/api/conversations/${id}/events/count`;
  const damage = { exception: "Missing event file: x" };
  await put("faults", {
    faults: [
      { method: "GET", path: count, status: 500, body: damage, times: 1 },
      { method: "GET", path: "/sockets/*", status: 503, times: 1 },
    ],
  });
  // The fault has `times: 1`, so this request uses it up and the next one gets the real count.
  await expect(server.client.getEventCount(id)).rejects.toMatchObject({ response: damage });
  expect(await server.client.getEventCount(id)).toBe(1);
  await expect(server.watch(id)).rejects.toThrow("503");

  const { frames, durable, closed } = await server.watch(id);
  await eventually(() => expect(frames).toHaveLength(3));
  const event = { kind: "Condensation", source: "environment" };
  const body = JSON.stringify({ frames: [{ type: "durable", event }], close: true });
  await server.ask("POST", `/api/stand-in/conversations/${id}/frames`, { body });
  await closed;
  // The frame was sent without a number. One event was there, with number 0, so the feed gives
  // this one 1.
  expect(durable().at(-1)).toMatchObject({ seq: 1, event });
  expect(await server.client.getEventCount(id)).toBe(2);

  await server.client.updateSecrets(id, {
    secrets: { TOKEN: { kind: "StaticSecret", value: "hunter2" } },
  });
  const requests = await (await server.ask("GET", "/api/stand-in/requests")).text();
  expect(requests).toContain('"TOKEN"');
  expect(requests).not.toMatch(/hunter2|the key/);
});
