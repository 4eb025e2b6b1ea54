// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import {
  getActiveBackend,
  getRegisteredBackends,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { createBackendOperations } from "#/contexts/backend-operations.ts";
import { storeHostingBackend } from "./store-hosting-backend.ts";

const { origin } = window.location;
const LOCAL = { apiKey: "old", kind: "local" } as const;
/**
 * The slash at the end sets this host apart from the bare origin that the test submits, so its
 * rows also show that both count as the same server.
 */
const hosting: Backend = { ...LOCAL, id: "hosting", name: "Hosting", host: `${origin}/` };
const other: Backend = { ...LOCAL, id: "other", name: "Other", host: "http://127.0.0.1:9000" };
/**
 * Shares the page's origin but has a path and a session of its own, so it must keep its old key.
 */
const guest: Backend = {
  ...LOCAL,
  id: "guest",
  name: "Guest",
  host: `${origin}/drav/sessions/1`,
  dravSessionId: "1",
};
/** Behind a tunnel of this machine, so that the page's origin has no part in it. */
const tunnel: Backend = { ...guest, id: "tunnel", name: "Tunnel", host: "http://127.0.0.1:9001" };

const operations = createBackendOperations(new QueryClient(), {
  setTelemetryCloudContext() {},
  setTelemetryIdentity() {},
});

// In the third row, "Hosting old" gives way to "Typed new", so the server of the page is still
// listed once. The new entry becomes active, except where a guest on the page's own origin was
// active before: that one stays.
test.each<[before: Backend[], after: string[], active: string]>([
  [[], ["Typed new"], "Typed"],
  [[other], ["Other old", "Typed new"], "Typed"],
  [[other, hosting], ["Other old", "Typed new"], "Typed"],
  [[guest], ["Guest old", "Typed new"], "Guest"],
  [[guest, hosting], ["Guest old", "Typed new"], "Guest"],
  [[tunnel, hosting], ["Tunnel old", "Typed new"], "Typed"],
])("the key goes to the server of the page (case %#)", (before, after, active) => {
  setRegisteredBackends(() => before);
  // The first backend of a row is the active one beforehand, which is what tells the guest rows
  // from the tunnel row.
  setActiveBackendSelection(before[0] ? { backendId: before[0].id, orgId: null } : null);
  storeHostingBackend({ name: "Typed", host: origin, apiKey: "new", kind: "local" }, operations);
  expect(getRegisteredBackends().map(({ name, apiKey }) => `${name} ${apiKey}`)).toEqual(after);
  expect(getActiveBackend().backend.name).toBe(active);
});
