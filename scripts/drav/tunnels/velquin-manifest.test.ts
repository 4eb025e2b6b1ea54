/*
 * Pins the exact text written for each accepted size, the refusal of others, and the agent name
 * found in differently shaped manifests.
 */
import { expect, test } from "vitest";
import { buildVelquinManifest, readManifestAgent } from "./velquin-manifest.ts";

const MANIFEST = "agent: velquin\ntemplate: velquin\nkeep_warm: false\n";

test.each([undefined, null, "", "s-2", "a".repeat(63)])("writes the size %j", (size) => {
  expect(buildVelquinManifest(size)).toBe(MANIFEST + (size ? `size: ${size}\n` : ""));
});

// One leading character plus at most 62 more: 63 pass above, 64 fail here. The line break would
// smuggle in a second "agent".
test.each(["S-2", "s 2", "s\nagent: other", "-s", 2, "a".repeat(64)])(
  "refuses the size %j",
  (size) => {
    expect(() => buildVelquinManifest(size)).toThrow("Unknown sandbox size.");
  },
);

test.each([
  [{ agent: "Velquin" }, "velquin"],
  [{ agent: { kind: " Velquin " } }, "velquin"],
  [{ spec: { agent: { name: "other", kind: "velquin" } } }, "other"],
  [{ agent: "  " }, null],
  [{ spec: null }, null],
  ["velquin", null],
])("reads the agent of %j", (manifest, agent) => {
  expect(readManifestAgent(manifest)).toBe(agent);
});
