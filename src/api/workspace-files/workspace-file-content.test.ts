/*
 * Checks readServedFile against a real local HTTP server, which looks each raw request URL up in a
 * table and answers 200, 404, or 401 while it has no session. Each test opens its own server
 * through openFiles and gets back a reader and a switch that drops the session. The two share one
 * flag with the renewal callback, so a renewed session is seen by the next request.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { expect, onTestFinished, test } from "vitest";
import { readServedFile } from "./workspace-file-content.ts";

/**
 * Keys are URLs as they arrive, still percent-encoded. The first two entries put the NUL byte at
 * offsets 7999 and 8000, either side of where the tests expect the search for it to end.
 */
const FILES: Record<string, string> = {
  "/files/early.txt": `${"a".repeat(7999)}\0`,
  "/files/late.txt": `${"a".repeat(8000)}\0`,
  "/files/it's%20%23%3F%25%1B.ts": "text",
  "/files/a.svg": "<svg />",
  "/files/a.png": "picture",
};

/**
 * Never ends by itself. The stream pulls chunks as the response takes them, so memory stays
 * bounded.
 */
function* repeat(text: string) {
  for (;;) yield text;
}

async function openFiles() {
  let hasSession = true;
  const server = createServer(({ url = "" }, response) => {
    if (url === "/files/endless.txt") {
      return void Readable.from(repeat("a".repeat(1_000_000))).pipe(response);
    }
    const text = FILES[url];
    response.writeHead(hasSession ? (text === undefined ? 404 : 200) : 401).end(text);
  });
  // Port 0 lets the system pick a free one, so the address is known only after "listening".
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close());
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/files/`;
  const renewSession = async () => {
    hasSession = true;
  };
  return {
    read: (path: string) => readServedFile({ baseUrl, path, revision: 7 }, renewSession),
    forgetSession: () => {
      hasSession = false;
    },
  };
}

test("a file is told by what it holds, and found whatever its name is", async () => {
  const { read } = await openFiles();
  expect(await read("early.txt")).toMatchObject({ kind: "binary", text: null });
  // Settles only if reading stops at a size limit.
  expect(await read("endless.txt")).toMatchObject({ kind: "binary", text: null });
  expect(await read("late.txt")).toMatchObject({ kind: "text", text: FILES["/files/late.txt"] });
  expect(await read("it's #?%\u001B.ts")).toMatchObject({ kind: "text", text: "text" });
  expect(await read("a.svg")).toMatchObject({ kind: "image", text: "<svg />" });
  // The server sends no Last-Modified, so the version falls back to the revision, 7.
  expect(await read("a.png")).toMatchObject({
    kind: "image",
    text: null,
    staticUrl: expect.stringMatching(/\/files\/a\.png\?v=7$/),
  });
  await expect(read("gone.png")).rejects.toThrow("Failed to read gone.png: 404");
  await expect(read("../settings")).rejects.toThrow("can't be part of an address");
});

test("a server that was started anew gets a new session", async () => {
  const { read, forgetSession } = await openFiles();
  // The first request now gets 401, renewSession sets the flag, and the second gets 200.
  forgetSession();
  expect((await read("late.txt")).kind).toBe("text");
});
