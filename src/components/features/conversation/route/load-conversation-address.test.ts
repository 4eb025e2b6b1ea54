/*
 * Checks where the loader leads for the ways to write an id, on a local backend and on a cloud.
 * Each test activates one backend in the shared store, and a helper turns the loader's answer into
 * the new address, or into null when the address may stay.
 */
import { afterEach, expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { queryClient } from "#/query-client-config.ts";
import { loadConversationAddress } from "./load-conversation-address.ts";

const ID = "0f0d2a34-5b6c-4d7e-8f90-a1b2c3d4e5f6";
const COMPACT = ID.replaceAll("-", "");

function activate(kind: Backend["kind"]) {
  const backend = { id: kind, name: kind, host: "http://server", apiKey: "key", kind };
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: kind, orgId: null });
}

/** Where it leads on to, if anywhere. */
function load(conversationId: string, rest = "") {
  // The path has a base in front that the expected addresses lack: the loader takes only the
  // panel's ending and the query from it.
  const url = new URL(`http://page/base/conversations/${conversationId}${rest}`);
  const answer = loadConversationAddress({ params: { conversationId }, url });
  return answer?.headers.get("Location") ?? null;
}

// The loader reads the shared query client, so a list cached by one test would change the answers
// in another.
afterEach(() => queryClient.clear());

test("an address has the id as the agent server writes it, however the link did", () => {
  activate("local");
  expect(load(ID)).toBeNull();
  expect(load("task-1")).toBeNull();
  expect(load(COMPACT.toUpperCase())).toBe(`/conversations/${ID}`);
  expect(load(COMPACT, "/panel?backend=b")).toBe(`/conversations/${ID}/panel?backend=b`);
});

test("of a cloud, the page only knows the ids that it has read", () => {
  activate("cloud");
  expect(load(ID)).toBeNull();
  // Once a list with the compact id is cached, the address with hyphens leads to the compact one,
  // the reverse of the local case.
  const list = { pages: [{ items: [{ id: COMPACT }] }] };
  queryClient.setQueryData([...CONVERSATION_QUERY_KEYS.lists, "any"], list);
  expect(load(ID)).toBe(`/conversations/${COMPACT}`);
  expect(load(COMPACT)).toBeNull();
});
