/*
 * Runs one table of addresses through the three policy functions and derives what the two
 * predicates must say from the expected decision, so that they cannot drift apart.
 */
import { expect, test } from "vitest";
import { decideOpening, isExternalBrowsableUrl, isLoopbackAppUrl } from "./window-url-policy.ts";

test.each([
  ["about:blank", "inside"],
  ["http://localhost:8000/some/path?query=1", "inside"],
  ["https://localhost:8000/", "inside"],
  ["http://127.0.0.1:3000/", "inside"],
  ["http://[::1]:8000/", "inside"],
  ["https://outside.example/page", "outside"],
  ["http://localhost.outside.example/", "outside"],
  ["http://127.0.0.1.outside.example/", "outside"],
  ["http://localhost@outside.example/", "outside"],
  ["http://192.168.1.10:8000/", "outside"],
  ["mailto:somebody@outside.example", "outside"],
  ["tel:+491234567", "outside"],
  ["file:///etc/passwd", "refuse"],
  ["file://share/folder", "refuse"],
  ["smb://share/folder", "refuse"],
  ["javascript:alert(1)", "refuse"],
  ["about:blank#x", "refuse"],
  ["not a url", "refuse"],
  ["", "refuse"],
])("%s: %s", (address, decision) => {
  expect(decideOpening(address)).toBe(decision);
  // about:blank opens inside without being a loopback address, so both predicates must reject it;
  // a loopback address passes both, since its scheme is browsable too.
  const isWebUi = decision === "inside" && address !== "about:blank";
  expect(isLoopbackAppUrl(address)).toBe(isWebUi);
  expect(isExternalBrowsableUrl(address)).toBe(isWebUi || decision === "outside");
});
