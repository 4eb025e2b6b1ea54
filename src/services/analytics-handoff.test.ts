// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";

/**
 * A minute ahead, so that tokens don't expire while the tests run.
 */
const SOON = Date.now() + 60_000;

// The tokens share the nonce "n" by default, so a used one left in storage would make the next
// test's token be refused.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** Each load of the page reads its modules anew. */
async function openPage(address?: string) {
  if (address) history.replaceState({ idx: 3 }, "", address);
  // Also empties the nonces that the module holds in memory. Only browser storage and the address
  // outlast a load, as in a real tab.
  vi.resetModules();
  const { readAnalyticsBootstrap } = await import("./analytics-handoff.ts");
  return readAnalyticsBootstrap();
}

const addressBar = () => location.pathname + location.search + location.hash;

/**
 * With the default fields, "ü?" becomes "w7w_" in the token, so decoding has to deal with both the
 * URL-safe alphabet and characters of several bytes.
 */
function makeToken(fields: Record<string, unknown> = {}): string {
  const content = { v: 1, exp: SOON, nonce: "n", distinct_id: "ü?>", session_id: "s", ...fields };
  return Buffer.from(JSON.stringify(content)).toString("base64url");
}

test("an identity is taken over once, and leaves the address", async () => {
  const address = `/launch?a=1&vq_ph_handoff=bad#vq_ph_handoff=${makeToken()}&b=2`;
  const bootstrap = { distinctID: "ü?>", sessionID: "s" };
  expect(await openPage(address)).toMatchObject({ bootstrap });
  expect([addressBar(), history.state]).toEqual(["/launch?a=1#b=2", { idx: 3 }]);
  // The tab still knows it at its next load, even if that one came with the used token.
  expect(await openPage(address)).toMatchObject({ bootstrap });
  // The second load has used up the stored copy, and the nonce is still known, so nothing is left
  // to answer with.
  expect(await openPage(address)).toBeNull();
  expect(addressBar()).toBe("/launch?a=1#b=2");
});

// One id alone is no handoff and stays in the address. The pair counts even when split between
// query and fragment.
test("ids may come without a token, but only both together", async () => {
  expect(await openPage("/?distinct_id=d")).toBeNull();
  expect(addressBar()).toBe("/?distinct_id=d");
  expect(await openPage("/?distinct_id=d#session_id=s")).toEqual({
    bootstrap: { distinctID: "d", sessionID: "s" },
  });
  expect(addressBar()).toBe("/");
});

test.each([
  ["expired", makeToken({ exp: Date.now() - 1 })],
  ["of another version", makeToken({ v: 2 })],
  ["without a session", makeToken({ session_id: "" })],
  ["no token at all", "!"],
])("a token that is %s gives nothing and leaves the address, too", async (_name, token) => {
  expect(await openPage(`/?vq_ph_handoff=${token}`)).toBeNull();
  expect(addressBar()).toBe("/");
});

test("what the website tells is cut to known fields and lengths", async () => {
  // Only cta_id survives: the blank text, the number and the unlisted field are dropped.
  const attribution = { utm_source: "  ", cta_id: "c".repeat(100), utm_medium: 7, other: "x" };
  const token = makeToken({ distinct_id: "d".repeat(300), attribution });
  expect(await openPage(`/?vq_ph_handoff=${token}`)).toMatchObject({
    bootstrap: { distinctID: "d".repeat(256) },
    attribution: { cta_id: "c".repeat(80) },
  });
});
