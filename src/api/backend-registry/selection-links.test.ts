/*
 * Checks that a link keeps the path, the other parameters and the fragment when the tab's backend
 * is written into it.
 */
import { expect, test } from "vitest";
import type { Backend } from "./backend.ts";
import { withBackendSelectionParams } from "./selection-links.ts";

// With no organisation the link's own org=o2 stays, while backend=old is replaced.
test.each([
  ["/conversations/42?tab=files#top", "o1", "/conversations/42?tab=files&backend=b1&org=o1#top"],
  ["/settings", null, "/settings?backend=b1"],
  ["/a?backend=old&org=o2#b?c", null, "/a?backend=b1&org=o2#b?c"],
])("%s carries the backend of its tab", (path, orgId, link) => {
  const backend: Backend = { id: "b1", name: "", host: "", apiKey: "", kind: "cloud" };
  expect(withBackendSelectionParams(path, { backend, orgId })).toBe(link);
});
