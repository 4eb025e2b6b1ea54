/*
 * Tries out an MCP server that the caller describes and runs the sign-in for servers that want
 * one. Both ways start in `reveal`, which gives the server with its secrets in plain text for the
 * connection, and a `hide` that takes them out of the answer. A sign-in spans several requests:
 * the start opens a job, the browser returns to the callback, which finishes it, and the caller
 * asks for the status by the job's id.
 */
import { z } from "zod";
import type {
  McpOAuthStartRequest,
  McpTestRequest,
  McpTestResponse,
  McpTestServer,
} from "@velquin/agent-server-client";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { ApiRequest, Route } from "../../../server-kit/src/http/route.ts";
import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import {
  mask,
  replaceSecrets,
  sealSecrets,
} from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { mcpCredentials } from "../mcp/mcp-credentials.ts";
import { probeMcpServer } from "../mcp/probe-mcp-server.ts";
import { callbackPage } from "../mcp/sign-in/callback-page.ts";
import type { SignIns } from "../mcp/sign-in/keep-sign-ins.ts";
import { openSignInJobs } from "../mcp/sign-in/sign-in-jobs.ts";
import { secretFields } from "./secret-fields.ts";

/** Some services answer with a whole page when something goes wrong. */
const MAX_TEXT_LENGTH = 2000;

const texts = z.record(z.string(), z.string());
/**
 * Other schemes, such as "file:", are refused.
 */
const webAddress = z.url({ protocol: /^https?$/ });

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
    authentication: z
      .object({
        type: z.literal("oauth"),
        client_auth_method: z
          .enum(["none", "client_secret_post", "client_secret_basic", "private_key_jwt"])
          .optional(),
        scopes: z.union([z.string(), z.array(z.string())]).optional(),
        client_id: z.string().optional(),
        client_secret: z.string().optional(),
      })
      .optional(),
    state: z.looseObject({ tokens: z.record(z.string(), z.unknown()).optional() }).optional(),
  }),
]);

const remoteServer = z.object({
  type: z.enum(["sse", "http"]),
  url: webAddress,
  headers: texts.optional(),
  auth: credentialSchema.optional(),
});

const remoteTest = z.object({
  server: remoteServer,
  name: z.string().optional(),
  timeout: z.number().positive().optional(),
  tool_call: z
    .object({ name: z.string(), arguments: z.record(z.string(), z.unknown()) })
    .optional(),
}) satisfies z.ZodType<McpTestRequest>;

/**
 * Adds servers that are started as a program. Only `testServer` uses it, and only where `home`
 * isn't null.
 */
const anyTest = remoteTest.extend({
  server: z.discriminatedUnion("type", [
    z.object({
      type: z.literal("stdio"),
      command: z.string(),
      args: z.array(z.string()).optional(),
      env: texts.optional(),
    }),
    remoteServer,
  ]),
}) satisfies z.ZodType<McpTestRequest>;

/**
 * Builds on the remote test, so a sign-in can't be started for a "stdio" server.
 */
const startRequest = remoteTest.extend({
  callback_base_url: webAddress.optional(),
}) satisfies z.ZodType<McpOAuthStartRequest>;

type RemoteServer = z.output<typeof remoteServer>;
type Options = {
  secrets: SecretBox;
  /** Where programs start; null where none may. */
  home: string | null;
  signIns: SignIns;
  /** Begins the paths. */
  base: string;
  /** Fills in what the caller was not shown of the saved server of that name. */
  restore?: (server: RemoteServer, name: string | undefined) => RemoteServer;
};

/** Tries MCP servers out, and signs users in to them. */
export function mcpTestRoutes(options: Options) {
  const { secrets, signIns, base, restore = (server) => server } = options;
  // Where `home` is null the schemas let no "stdio" server through, so "/" only fills the place of
  // a path.
  const home = options.home ?? "/";
  const jobs = openSignInJobs(secrets, signIns, home);

  /** The server with its secrets, and what takes them out of an answer again. */
  function reveal<Server extends McpTestServer>(sent: Server) {
    // Gathers the plain secrets. `hide` reads it when it is called and so knows them all.
    const used: string[] = [];
    // Sealing and opening again is how the secrets are found: `sealSecrets` goes by the fields,
    // and the opening notes each text as it puts it back.
    const sealed = sealSecrets(sent, { fields: secretFields.mcpServer, stored: sent, secrets });
    const server = replaceSecrets(sealed, (ciphertext) => {
      const secret = secrets.open(ciphertext) ?? "";
      used.push(secret);
      return secret;
    });
    // Needs the opened server, so it can't come before the replacement.
    used.push(...mcpCredentials(server));
    // Only the fields `error` and `text` are rewritten. Secrets go before the text is cut: one
    // that straddled the limit of 2000 characters would else lose its end, no longer match and
    // leave its beginning in the answer.
    const hide = (answer: McpTestResponse, given: string[] = []) =>
      mapTexts(answer, (text, field) =>
        field === "error" || field === "text"
          ? withoutSecrets(text, [...used, ...given]).slice(0, MAX_TEXT_LENGTH)
          : text,
      );
    return { server, hide };
  }

  async function testServer(request: ApiRequest) {
    // The schema decides whether a program may be started at all: without a `home`, a "stdio"
    // server is refused as a malformed body.
    const test = await readBody(request, options.home === null ? remoteTest : anyTest);
    const { server: sent, name } = test;
    // Only remote servers are restored; a "stdio" one is taken just as it was sent.
    const { server, hide } = reveal(sent.type === "stdio" ? sent : restore(sent, name));
    const signIn = signIns.providerFor(server);
    const clientGone = request.signal;
    // The revealed server takes the place of the one in the body, whose secrets may be incomplete.
    return hide(await probeMcpServer({ ...test, server }, { home, clientGone, signIn }));
  }

  async function startSignIn(request: ApiRequest) {
    const test = await readBody(request, startRequest);
    const { server, hide } = reveal(restore(test.server, test.name));
    const here = `http://${request.headers.host}`;
    // Closing slashes go, because the path follows directly. Without an address from the caller,
    // the one that this request was sent to has to do.
    const reachedAt = test.callback_base_url?.replace(/\/+$/, "") ?? here;
    return jobs.start({
      test: { ...test, server },
      redirectUrl: `${reachedAt}${base}/oauth/callback`,
      own: [reachedAt, here],
      hide,
      clientGone: request.signal,
    });
  }

  const routes: Route[] = [
    jsonRoute("POST", `${base}/test`, testServer),
    jsonRoute("POST", `${base}/oauth/start`, startSignIn),
    jsonRoute("GET", `${base}/oauth/status/:job_id`, ({ params }) =>
      jobs.status(params.job_id ?? ""),
    ),
  ];
  // Returned apart from the other routes, as it alone is open to callers without a session.
  const callbackRoute: Route = {
    method: "GET",
    path: `${base}/oauth/callback`,
    // The browser comes from the service, without the session key.
    openTo: "anyone",
    // Answers with a page for the browser and not with JSON, hence no `jsonRoute`.
    handle: async ({ query }) => callbackPage(await jobs.finish(query)),
  };
  return { routes, callbackRoute };
}

/** Servers may quote what they were given. Very short secrets would hide ordinary words. */
function withoutSecrets(text: string, used: string[]): string {
  // The longest go first: of "abcd" and "abcdef", replacing the shorter one first would leave "ef"
  // of the other in the text. Secrets under four characters stay as they are.
  return used
    .filter((secret) => secret.length >= 4)
    .toSorted((one, other) => other.length - one.length)
    .reduce((cleaned, secret) => cleaned.replaceAll(secret, mask), text);
}
