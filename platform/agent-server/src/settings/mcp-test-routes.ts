import { z } from "zod";
import type { McpTestRequest } from "@velquin/agent-server-client";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import {
  mask,
  replaceSecrets,
  sealSecrets,
} from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { mcpCredentials } from "../mcp/mcp-credentials.ts";
import { probeMcpServer } from "../mcp/probe-mcp-server.ts";
import { secretFields } from "./secret-fields.ts";

const texts = z.record(z.string(), z.string());

const credentialSchema = z.discriminatedUnion("strategy", [
  z.object({ strategy: z.literal("none") }),
  z.object({
    strategy: z.literal("api_key"),
    value: z.string(),
    header_name: z.string().optional(),
  }),
  z.object({ strategy: z.literal("bearer"), value: z.string() }),
  z.object({ strategy: z.literal("basic"), username: z.string(), password: z.string() }),
  z.object({ strategy: z.literal("header"), headers: texts }),
  z.object({
    strategy: z.literal("oauth2"),
    state: z.looseObject({ tokens: z.record(z.string(), z.unknown()).optional() }).optional(),
  }),
]);

const testSchema = z.object({
  server: z.discriminatedUnion("type", [
    z.object({
      type: z.literal("stdio"),
      command: z.string(),
      args: z.array(z.string()).optional(),
      env: texts.optional(),
    }),
    z.object({
      type: z.enum(["sse", "http"]),
      url: z.string(),
      headers: texts.optional(),
      auth: credentialSchema.optional(),
    }),
  ]),
  timeout: z.number().positive().optional(),
  tool_call: z
    .object({ name: z.string(), arguments: z.record(z.string(), z.unknown()) })
    .optional(),
}) satisfies z.ZodType<McpTestRequest>;

export function mcpTestRoutes(secrets: SecretBox, home: string): Route[] {
  async function testServer(request: ApiRequest) {
    const test = await readBody(request, testSchema);
    const used: string[] = [];
    const options = { fields: secretFields.mcpServer, stored: test.server, secrets };
    const server = replaceSecrets(sealSecrets(test.server, options), (ciphertext) => {
      const secret = secrets.open(ciphertext) ?? "";
      used.push(secret);
      return secret;
    });
    used.push(...mcpCredentials(server));
    const answer = await probeMcpServer({ ...test, server }, { home, clientGone: request.signal });
    if (!answer.ok) return { ...answer, error: withoutSecrets(answer.error, used) };
    const { tool_result: result } = answer;
    if (result) result.text = withoutSecrets(result.text, used);
    return answer;
  }

  const signIn = () => {
    throw new ApiError(501, "Signing in to MCP servers is not available yet");
  };

  return [
    jsonRoute("POST", "/api/mcp/test", testServer),
    jsonRoute("POST", "/api/mcp/oauth/start", signIn),
    jsonRoute("GET", "/api/mcp/oauth/status/:job_id", signIn),
  ];
}

/** Servers may quote what they were given. Very short secrets would hide ordinary words. */
function withoutSecrets(text: string, used: string[]): string {
  return used
    .filter((secret) => secret.length >= 4)
    .toSorted((one, other) => other.length - one.length)
    .reduce((cleaned, secret) => cleaned.replaceAll(secret, mask), text);
}
