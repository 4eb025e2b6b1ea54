import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openTestSettings } from "../settings/open-test-settings.ts";

test("MCP servers are tried out with their stored secrets, which no answer repeats", async () => {
  const { call, directory } = await openTestSettings();
  const server = join(directory, "server.mjs");
  await writeFile(
    server,
    `import { createInterface } from "node:readline";
    for await (const line of createInterface({ input: process.stdin })) {
      const { id, method, params } = JSON.parse(line);
      const results = {
        initialize: { protocolVersion: params?.protocolVersion, capabilities: { tools: {} }, serverInfo: { name: "x", version: "1" } },
        "tools/list": { tools: [{ name: "get_me", inputSchema: { type: "object" } }] },
        "tools/call": { content: [{ type: "text", text: process.env.KEY + process.env.KEY.length }] },
      };
      const answer = results[method] ? { result: results[method] } : { error: { code: -32601, message: "unknown" } };
      if (id !== undefined) console.log(JSON.stringify({ jsonrpc: "2.0", id, ...answer }));
    }`,
  );
  await call("POST /api/settings/mcp/a", { command: "run", env: { KEY: "hush-5" } });
  const { agent_settings } = (await call("GET /api/settings", null, {
    "x-expose-secrets": "encrypted",
  })) as { agent_settings: { mcp_config: { a: { env: object } } } };
  const { env } = agent_settings.mcp_config.a;

  const run = (args: string[]) =>
    call("POST /api/mcp/test", {
      server: { type: "stdio", command: process.execPath, args, env },
      tool_call: { name: "get_me", arguments: {} },
    });
  expect(await run([server])).toEqual({
    ok: true,
    tools: ["get_me"],
    tool_result: { text: "**********6", is_error: false },
  });
  expect(await run(["-e", "console.error('no', process.env.KEY)"])).toEqual({
    ok: false,
    error: expect.stringContaining("no **********"),
    error_kind: "connection",
  });
});
