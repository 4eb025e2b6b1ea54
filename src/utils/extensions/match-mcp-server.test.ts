/*
 * Puts one catalogue entry beside one installed server and checks whether the server counts as
 * installed from it. For a program the command and the leading arguments have to agree, and
 * further arguments may follow. For a remote server the kind and the normalized address decide,
 * with the name as a last resort where the address is editable.
 */
import type { IntegrationTransport } from "@velquin/extensions/integrations";
import { expect, test } from "vitest";
import { findInstalledEntryMatch } from "./match-mcp-server.ts";
import type { InstalledMcpServer } from "./mcp-config.ts";

const npx = { kind: "stdio", command: "npx", args: ["-y", "a"], serverName: "a" } as const;
/**
 * The capital in the host and the slash at the end vanish when the address is normalized, as do
 * the default port, the query and the fragment of the server's address. The path keeps its case,
 * so /MCP is no match.
 */
const remote = { kind: "shttp", url: "https://A.example/mcp/" } as const;

test.each<[isMatch: boolean, transport: IntegrationTransport, server: object]>([
  [true, npx, { type: "stdio", command: "npx", args: ["-y", "a", "/home"] }],
  [false, npx, { type: "stdio", command: "npx", args: ["-y"] }],
  [false, npx, { type: "stdio", command: "npx" }],
  [false, npx, { type: "stdio", command: "node", args: ["-y", "a"] }],
  [true, remote, { type: "shttp", url: "https://a.example:443/mcp?team=1#x" }],
  [false, remote, { type: "shttp", url: "http://a.example/mcp" }],
  [false, remote, { type: "shttp", url: "https://a.example/MCP" }],
  [false, remote, { type: "sse", url: "https://a.example/mcp" }],
  [false, remote, { type: "shttp", url: "https://own.example/mcp" }],
  [true, { ...remote, urlEditable: true }, { type: "shttp", url: "https://own.example/mcp" }],
  [true, { kind: "sse", url: "nowhere" }, { type: "sse", url: "nowhere/" }],
])("%s: %j is where %j comes from", (isMatch, transport, fields) => {
  const option = { id: "o", provider: "mcp", transport, auth: { strategy: "none" } } as const;
  const entry = { id: "a", name: "A", description: "", connectionOptions: [option] };
  // The name equals the entry's id, and the match through an editable address rests on that.
  const server = { id: "a", name: "a", ...fields } as InstalledMcpServer;
  expect(findInstalledEntryMatch(entry, [server])).toBe(isMatch ? server : undefined);
});
