/*
 * Checks the limit on unfinished events with three streams that are held open.
 */
import { PassThrough } from "node:stream";
import { expect, test } from "vitest";
import { DroppedConnection } from "../../../server-kit/src/http/serve-api.ts";
import { openArrivingEvents } from "./arriving-events.ts";

test("of too many events that are arriving the oldest is cut off", async () => {
  const arriving = openArrivingEvents(10);
  const send = (text: string) => {
    const body = new PassThrough();
    body.write(text);
    return { body, bytes: arriving.read(body) };
  };
  const silent = send("aaaaa");
  const other = send("bbbb");
  // Caught before the next send, so that the rejection never stands unhandled.
  const problem = silent.bytes.catch((error: unknown) => error);
  // 5 + 4 + 2 bytes are 11, above the 10 allowed; without the first, 6 remain.
  const last = send("cc");
  expect(await problem).toBeInstanceOf(DroppedConnection);
  for (const { body } of [other, last]) body.end("!");
  expect(String(await other.bytes)).toBe("bbbb!");
  expect(String(await last.bytes)).toBe("cc!");
});
