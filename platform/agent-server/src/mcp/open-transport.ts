import {
  type AuthProvider,
  SSEClientTransport,
  StreamableHTTPClientTransport,
  type Transport,
} from "@modelcontextprotocol/client";
import { getDefaultEnvironment } from "@modelcontextprotocol/client/stdio";
import type { McpAuthCredential } from "@velquin/agent-server-client";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { locatePath } from "../workspace/locate-path.ts";
import type { McpServerSetup } from "./mcp-server-setup.ts";
import { programTransport } from "./program-transport.ts";
import { withCount } from "./with-count.ts";

const ANSWERS_AT_ONCE = 4;
const WAITING_ANSWERS = 1000;

type Options = {
  /** Where programs start: in a workspace, files from elsewhere would decide what "npx" runs. */
  home: string;
  mask: SecretMask;
  /** Ends every request. */
  signal: AbortSignal;
  /** Called for whatever arrives, with its length. Once it throws, nothing more is read. */
  onBytes: (count: number) => void;
  /** Gives each request its token, where a user has signed in. */
  signIn?: AuthProvider | undefined;
};

export type OpenTransport = {
  transport: Transport;
  /** How a server that is a program has ended, and what it said last. */
  describeEnd: () => string;
};

export function openTransport(server: McpServerSetup, options: Options): OpenTransport {
  const { home, mask, signal, onBytes, signIn } = options;
  if (server.type === "stdio") {
    const { command, args = [], env, cwd = "." } = server;
    const environment = { ...getDefaultEnvironment(), ...env };
    const place = { cwd: locatePath(home, cwd), environment };
    const program = { ...place, name: "It", command: [command, ...args], mask };
    return programTransport(program, onBytes);
  }
  const remote = {
    authProvider: signIn,
    requestInit: { headers: { ...server.headers, ...credentialHeaders(server.auth) } },
    // The limits of the client's requests don't reach the opening of an event stream.
    fetch: async (url: string | URL, init?: RequestInit) => {
      const signals = [signal, ...(init?.signal ? [init.signal] : [])];
      const response = await fetch(url, { ...init, signal: AbortSignal.any(signals) });
      return withCount(response, onBytes);
    },
  };
  const url = new URL(server.url);
  const transport =
    server.type === "sse"
      ? new SSEClientTransport(url, remote)
      : new StreamableHTTPClientTransport(url, remote);
  answerInTurn(transport);
  return { transport, describeEnd: () => "" };
}

/**
 * Each answer takes a connection, and a server may ask thousands of times at once. Most of its questions
 * then stay open.
 */
function answerInTurn(transport: Transport): void {
  const send = transport.send.bind(transport);
  const lanes = Array.from({ length: ANSWERS_AT_ONCE }, () => Promise.resolve());
  let waiting = 0;
  transport.send = async (message, options) => {
    if ("method" in message) return send(message, options);
    if (waiting === WAITING_ANSWERS) return;
    waiting += 1;
    const sent = (lanes.shift() ?? Promise.resolve()).then(() => send(message, options));
    lanes.push(sent.catch(() => {}).finally(() => (waiting -= 1)));
    await sent;
  };
}

export function credentialHeaders(auth: McpAuthCredential | undefined): Record<string, string> {
  switch (auth?.strategy) {
    case "api_key":
      return auth.header_name && auth.header_name !== "Authorization"
        ? { [auth.header_name]: auth.value }
        : { Authorization: `Bearer ${auth.value}` };
    case "bearer":
      return { Authorization: `Bearer ${auth.value}` };
    case "basic": {
      const credentials = Buffer.from(`${auth.username}:${auth.password}`).toString("base64");
      return { Authorization: `Basic ${credentials}` };
    }
    case "header":
      return auth.headers;
    case "oauth2": {
      const token = auth.state?.tokens?.access_token;
      return typeof token === "string" ? { Authorization: `Bearer ${token}` } : {};
    }
    default:
      return {};
  }
}
