/*
 * Feeds the gate the beginnings of connections, whole or in pieces, and checks what it lets
 * through: the same bytes, a changed head, or a refusal. No socket is involved, since the gate is
 * a plain function from one piece to the next.
 */
import { expect, test } from "vitest";
import { openFirstRequestGate } from "./first-request-gate.ts";

const request = (...headers: string[]) =>
  ["GET /logo.png HTTP/1.1", ...headers, "", "the body"].join("\r\n");
/**
 * There is no Origin here, so only the last header tells of the other site.
 */
const fromLink = ["Host: localhost:5000", "Sec-Fetch-Site: cross-site"];

test.each([
  ["a page of this machine", request("Host: 127.0.0.1:5000", "Origin: http://localhost:8000")],
  ["a page of an allowed name", request("Host: my.example", "Origin: https://my.example")],
  ["a program", request("Host: [::1]:5000")],
  ["another protocol", "GETTING STARTED\r\n"],
  ["one that isn't text", "\u0000\u0001"],
  [
    "a page of another site",
    request("Host: 127.0.0.1:5000", "Origin: https://site.example"),
    "refused",
  ],
  ["a page without an address", request("host:localhost", "ORIGIN:null"), "refused"],
  ["a site whose name leads here", request("Host: site.example:5000"), "refused"],
  ["who never comes to the point", `GET /${"a".repeat(70_000)}`, "refused"],
  [
    "a link of another site, which gets no second request",
    request(...fromLink, "Connection: keep-alive"),
    request(...fromLink, "Connection: close"),
  ],
])("judges %s", (_, beginning, admitted = beginning) => {
  const gate = openFirstRequestGate({ VQ_ALLOWED_HOSTS: "my.example" });
  // Cut after 1 and after 40 characters, so that the gate has to hold a start it can't judge yet.
  // It returns empty buffers meanwhile, which add nothing to the joined text.
  const pieces = [beginning.slice(0, 1), beginning.slice(1, 40), beginning.slice(40)];
  const passed = pieces.map((piece) => gate(Buffer.from(piece)));
  expect(passed.join("")).toBe(admitted);
});

test("refuses a site that names a method of its own", () => {
  const beginning = request("Host: site.example:5000").replace("GET", "M-SEARCH");
  expect(openFirstRequestGate({})(Buffer.from(beginning))).toBe("refused");
});
