import type { McpAuthCredential, McpConfig, McpServerEntry } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { applyMcpServerPatch } from "./apply-mcp-server-patch.ts";
import type { InstalledMcpServer } from "./mcp-config.ts";
import {
  buildMcpServerPatch,
  buildMcpServerRenamePatch,
  chooseMcpServerKey,
} from "./mcp-server-patch.ts";

const MASK = "**********";

function patchOf(stored: McpServerEntry, edited: object) {
  return buildMcpServerPatch(stored, { id: "a", name: "a", ...edited } as InstalledMcpServer);
}

test.each<[change: string, stored: object, edited: object, patch: object]>([
  [
    "variables are kept, removed and added",
    { args: ["a"], env: { A: MASK, B: MASK } },
    { args: ["a"], env: { A: MASK, C: "3" } },
    { args: ["a"], env: { B: null, C: "3" } },
  ],
  ["all is cleared", { args: ["a"], env: { A: MASK } }, { args: [] }, { args: null, env: null }],
  ["switched on", { enabled: false }, {}, { enabled: true }],
  ["switched off", {}, { enabled: false }, { enabled: false }],
])("local server: %s", (_, stored, edited, patch) => {
  const local = { transport: "stdio", command: "x" } as const;
  expect(
    patchOf({ ...local, ...stored }, { type: "stdio", command: "x", ...edited }),
  ).toStrictEqual({ ...local, ...patch });
});

test("a server that changes its kind keeps nothing of the old one", () => {
  const local: McpServerEntry = {
    transport: "stdio",
    command: "x",
    args: ["a"],
    env: { A: MASK },
  };
  const auth = { strategy: "bearer", value: MASK } as const;
  const remote = { transport: "http", url: "u", headers: { A: MASK }, auth } as const;
  const toRemote = patchOf(local, { type: "shttp", url: "u" });
  const toLocal = patchOf(remote, { type: "stdio", command: "x" });
  expect(applyMcpServerPatch(local, toRemote)).toEqual({ transport: "http", url: "u" });
  expect(applyMcpServerPatch(remote, toLocal)).toEqual({ transport: "stdio", command: "x" });
});

test.each<[stored: number | undefined, edited: number | undefined, patch: object]>([
  [0, undefined, { timeout: null }],
  [undefined, undefined, {}],
  [5, 0, { timeout: 0 }],
])("a limit of %s becomes %s", (stored, edited, patch) => {
  const remote = { transport: "http", url: "u" } as const;
  const server = { type: "shttp", url: "u", timeout: edited };
  expect(patchOf({ ...remote, timeout: stored }, server)).toStrictEqual({ ...remote, ...patch });
});

const oauth = (client: object, tokens: object) =>
  ({
    strategy: "oauth2",
    authentication: { type: "oauth", ...client },
    state: { tokens },
  }) as McpAuthCredential;

const basic = { strategy: "basic", username: MASK, password: MASK } as const;
const headers = { strategy: "header", headers: { A: MASK, B: MASK } } as const;

test.each<
  [
    change: string,
    stored: McpAuthCredential | undefined,
    edited: McpAuthCredential | undefined,
    patch: unknown,
  ]
>([
  ["left alone", basic, basic, undefined],
  ["cleared", basic, undefined, null],
  ["changed in part", basic, { ...basic, username: "ada" }, { strategy: "basic", username: "ada" }],
  [
    "sent in the usual header again",
    { strategy: "api_key", value: MASK, header_name: "X-Key" },
    { strategy: "api_key", value: MASK },
    { strategy: "api_key", header_name: null },
  ],
  [
    "of another kind",
    { strategy: "bearer", value: MASK },
    { strategy: "basic", username: "a", password: "b" },
    { strategy: "basic", username: "a", password: "b", value: null },
  ],
  ["of another kind, still masked", { strategy: "bearer", value: MASK }, basic, undefined],
  [
    "one header changed",
    headers,
    { strategy: "header", headers: { A: MASK, B: "2" } },
    { strategy: "header", headers: { B: "2" } },
  ],
  [
    "new tokens, and one scope less",
    oauth({ client_id: "id", client_secret: MASK, scopes: ["a"] }, { access_token: MASK }),
    oauth({ client_id: "id", client_secret: MASK }, { access_token: "new" }),
    {
      strategy: "oauth2",
      authentication: { type: "oauth", scopes: null },
      state: { tokens: { access_token: "new" } },
    },
  ],
])("credential %s", (_, stored, edited, patch) => {
  const server: McpServerEntry = { transport: "http", url: "u", auth: stored };
  expect(patchOf(server, { type: "shttp", url: "u", auth: edited }).auth).toStrictEqual(patch);
});

test("a header credential loses no header by itself, and no masked secret moves to a new key", () => {
  const server: McpServerEntry = { transport: "http", url: "u", auth: headers };
  const auth = { strategy: "header", headers: { A: MASK } };
  expect(() => patchOf(server, { type: "shttp", url: "u", auth })).toThrow(
    "Removing an individual header from header authentication is not supported yet.",
  );

  const rename = (env?: Record<string, string>) =>
    buildMcpServerRenamePatch(
      "a",
      "b",
      { transport: "stdio", command: "x", env: { A: MASK } },
      { id: "a", name: "b", type: "stdio", command: "y", ...(env && { env }) },
    );
  expect(() => rename({ A: MASK })).toThrow("Replace or clear the stored credential");
  const replaced = { transport: "stdio", command: "y", env: { A: "1" } };
  expect(rename({ A: "1" })).toStrictEqual({ a: null, b: replaced });
  expect(rename()).toStrictEqual({ a: null, b: { transport: "stdio", command: "y" } });
});

const open = { transport: "http", url: "u" } as const;
const closed = { ...open, headers: { A: MASK } };

test.each<[config: McpConfig, key: string, editedName: string, chosen: string]>([
  [{ a: open }, "a", "b c", "b_c"],
  [{ "a b": open }, "a b", "a b", "a_b"],
  [{ "a b": closed }, "a b", "", "a b"],
  [{ "a b": closed }, "a b", "c", "c"],
  [{ "a b": open, a_b: open }, "a b", "a b", "a b"],
  [{ a: open, b: open }, "a", "b", "b"],
])("in %j, %s edited as %j is saved as %s", (config, key, editedName, chosen) => {
  expect(chooseMcpServerKey(config, key, editedName)).toBe(chosen);
});
