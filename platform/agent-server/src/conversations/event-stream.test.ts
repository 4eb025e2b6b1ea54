/*
 * Tests the socket that streams a conversation's events: what a client gets when it connects,
 * comes back, is turned away, sends nonsense or reads slowly. Each test opens its own server,
 * starts a conversation and watches it. `frames` gathers what arrives, and `durable` gives the
 * numbered events among it. Frames arrive in their own time, so `eventually` wraps the checks that
 * have to wait for them.
 */
import type { StreamFrame } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { eventually, openTestServer } from "../open-test-server.ts";

test("sends everything that was missed, then the state, then what happens", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { socket, frames, durable, reaches } = await server.watch(id);
  const message = { role: "user", content: [{ type: "text", text: "Good morning" }], run: true };
  await eventually(() => expect(frames.at(-1)?.type).toBe("transient"));
  socket.send(JSON.stringify(message));
  await reaches("finished");

  // Just the system prompt is stored at this point, so the range to catch up on is 0 to 0.
  expect(frames.slice(0, 3)).toMatchObject([
    { type: "sync", from_seq: 0, through_seq: 0 },
    { type: "durable", seq: 0, event: { kind: "SystemPromptEvent" } },
    { type: "transient", event: { key: "full_state", value: { execution_status: "idle" } } },
  ]);
  const events = durable();
  // Numbers count up from 0 without gaps, so each equals its place in the list.
  expect(events.map(({ seq }) => seq)).toEqual(events.map((_, place) => place));
  expect(events[1]?.event).toMatchObject({
    source: "user",
    llm_message: { content: message.content },
  });
  // The stored answer takes the place of the streamed one.
  const started = frames.find((frame) => frame.type === "item_started");
  expect(events.map(({ event }) => event.id)).toContain(started?.item_id);

  // The client says it has numbers 0 to 2, so the first one it has missed is 3, the same as
  // `slice(3)`.
  const back = await server.watch(id, { afterSeq: 2 });
  await eventually(() => expect(back.frames.at(-1)?.type).toBe("transient"));
  expect(back.frames[0]).toEqual({ type: "sync", from_seq: 3, through_seq: events.length - 1 });
  expect(back.durable()).toEqual(events.slice(3));

  // With nothing missed, the range is null at both ends and a single frame follows it.
  const upToDate = await server.watch(id, { afterSeq: events.length - 1 });
  await eventually(() => expect(upToDate.frames).toHaveLength(2));
  expect(upToDate.frames[0]).toEqual({ type: "sync", from_seq: null, through_seq: null });
});

test("closes without a word on a wrong key or an unknown conversation", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const wrongKey = await server.watch(id, { key: "guessed" });
  expect(await wrongKey.closed).toBe(4401);
  const noKey = await server.watch(id, { key: null });
  noKey.socket.send(JSON.stringify({ role: "user", content: [], run: true }));
  expect(await noKey.closed).toBe(4401);
  const large = await server.watch(id, { key: null });
  // Node throws an "error" event that nobody listens to, hence the empty listener. Code 1006 is
  // what a client reports when the connection ended without a close frame.
  large.socket.on("error", () => {}).send("x".repeat(1_000_000));
  expect(await large.closed).toBe(1006);
  const unknown = await server.watch("00000000-0000-4000-8000-000000000000");
  expect(await unknown.closed).toBe(4404);
  // Not even a `sync` frame may get out before the refusal.
  expect([wrongKey.frames, noKey.frames, unknown.frames]).toEqual([[], [], []]);

  // This refusal comes during the handshake, as HTTP status 403, so `watch` itself rejects and
  // there is no close code.
  const foreign = server.watch(id, { headers: { Origin: "https://elsewhere.example" } });
  await expect(foreign).rejects.toThrow("403");
});

test("answers a malformed frame with an error, and goes on", async () => {
  const server = await openTestServer();
  const { id } = await server.start();
  const { socket, frames, reaches } = await server.watch(id);
  // In turn: text that does not parse, JSON of the wrong shape, a role that is not accepted, and a
  // binary frame. Each must bring one error.
  for (const frame of ["no JSON", "[]", '{"role":"system","content":[]}', Buffer.from([0, 255])]) {
    socket.send(frame);
  }
  const isError = ({ type }: StreamFrame) => type === "error";
  await eventually(() => expect(frames.filter(isError)).toHaveLength(4));
  await server.say(id, "Still there?");
  await reaches("finished");
});

test("waits for a slow client, and leaves nothing out", async () => {
  const server = await openTestServer();
  const { id } = await server.start({ autotitle: false });
  const { socket, frames, durable } = await server.watch(id);
  await eventually(() => expect(frames).toHaveLength(3));
  // A paused socket reads nothing, so twenty messages of a million characters each have to wait
  // for the client.
  socket.pause();
  const content = [{ type: "text" as const, text: "x".repeat(1_000_000) }];
  for (let count = 0; count < 20; count += 1) {
    await server.client.sendEvent(id, { role: "user", content });
  }
  socket.resume();
  // The system prompt and the twenty messages make 21.
  await eventually(() => expect(durable()).toHaveLength(21));
  expect(durable().every(({ seq }, place) => seq === place)).toBe(true);
});
