/*
 * Follows stored MCP settings through parsing, into the list that the forms use and back to what
 * is stored, then checks the keys given to new servers. Parsing is tolerant at two levels: an
 * optional field of the wrong type is dropped alone, while a server without a usable transport,
 * command or url is dropped whole.
 */
import type { McpConfig } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  allocateMcpSettingsKey,
  flattenMcpConfig,
  parseMcpConfig,
  toCanonicalMcpServer,
} from "./mcp-config.ts";

// A record under mcpServers that has a url is itself a server with that key, not a wrapper. With
// both a command and a url, the command wins, since the stdio schema is tried first. One number in
// args drops the whole list, whereas env loses only the entry that is no text.
test.each<[stored: unknown, read: unknown]>([
  [["a"], {}],
  [{ a: 1, b: [], c: {} }, {}],
  [{ mcpServers: { a: { command: "x" } } }, { a: { transport: "stdio", command: "x" } }],
  [{ mcpServers: { url: "u" } }, { mcpServers: { transport: "http", url: "u" } }],
  [
    { a: { command: "x", url: "u", auth: { strategy: "none" }, args: ["a", 1], env: { B: 2 } } },
    { a: { transport: "stdio", command: "x" } },
  ],
  [
    { a: { command: "x", args: ["a"], env: { A: "1", B: 2 }, timeout: "5", enabled: false } },
    { a: { transport: "stdio", command: "x", args: ["a"], env: { A: "1" }, enabled: false } },
  ],
  [{ a: { url: "u", transport: "websocket" }, b: { url: "u", transport: "stdio" } }, {}],
  [
    { a: { url: "u", transport: "shttp", enabled: true, timeout: 0, auth: { strategy: "magic" } } },
    { a: { transport: "http", url: "u", timeout: 0 } },
  ],
])("reads what it can of the stored servers: %j", (stored, read) => {
  expect(parseMcpConfig(stored)).toStrictEqual(read);
});

test("a server goes through its form and back", () => {
  const config: McpConfig = {
    files: { transport: "stdio", command: "x", args: ["a"], env: { A: "1" }, enabled: false },
    docs: { transport: "http", url: "u", timeout: 5, auth: { strategy: "bearer", value: "t" } },
    feed: { transport: "sse", url: "u", headers: { A: "1" } },
  };
  const servers = flattenMcpConfig(config);
  expect(servers.map(({ name, type }) => [name, type])).toEqual([
    ["files", "stdio"],
    ["docs", "shttp"],
    ["feed", "sse"],
  ]);
  // The strict comparison counts a key that holds undefined as a difference, so fields that are
  // not set have to be left out altogether.
  expect(servers.map(toCanonicalMcpServer)).toStrictEqual(Object.values(config));
  // Empty headers are not stored, and a timeout is kept only for shttp.
  expect(
    toCanonicalMcpServer({ id: "", name: "a", type: "sse", url: "u", headers: {}, timeout: 5 }),
  ).toStrictEqual({ transport: "sse", url: "u" });
});

// Each run of other characters becomes one underscore, and one is trimmed at either end. The
// asterisks leave nothing that way, hence mcp; the empty name takes the fallback instead.
test.each([
  ["  My GitHub!! Server ", "My_GitHub_Server"],
  ["***", "mcp"],
  ["", "fall_back"],
  ["github", "github_2"],
])("the name %j gets the free key %s", (name, key) => {
  const server = { transport: "http", url: "u" } as const;
  // With these two taken, the count goes from github past github_1 to github_2.
  const taken = { github: server, github_1: server };
  expect(allocateMcpSettingsKey(taken, name, "fall back")).toBe(key);
});
