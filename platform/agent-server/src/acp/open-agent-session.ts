/*
 * Opens a session on a connected agent, or goes on in an earlier one, and returns its id with the
 * options that can be set there. A new session is first requested without signing in; a refusal
 * with ACPAuthRequired leads to the key-based sign-in methods, tried in the agent's order until a
 * session opens. Resuming turns a failure of the agent into null, so that a caller can open a new
 * session instead.
 */
import { methods } from "@agentclientprotocol/sdk";
import { AgentFailure } from "../agent-failure.ts";
import type { McpServers } from "../mcp/keep-mcp-servers.ts";
import type { ConnectedAgent } from "./connect-agent.ts";
import { openSessionOptions } from "./session-options.ts";
import { toAcpServers } from "./to-acp-servers.ts";

const OPEN_WITHIN_MS = 60_000;
const SIGN_IN_WITHIN_MS = 30_000;

/** Ways to sign in that need nobody: others open a browser, and wait for the user. */
const KEY_METHOD = /api[-_ ]?key|vertex/i;

type Options = {
  cwd: string;
  effortOption?: string | undefined;
  mcpServers?: McpServers;
  signal: AbortSignal;
};

export type OpenAgentSession = Awaited<ReturnType<typeof openAgentSession>>;

export async function openAgentSession(agent: ConnectedAgent, options: Options) {
  const limits = { code: "ACPInitError", signal: options.signal } as const;
  // A function, because the same request is sent again after a successful sign-in.
  const open = () =>
    agent.request(methods.agent.session.new, placeOf(agent, options), {
      ...limits,
      withinMs: OPEN_WITHIN_MS,
    });

  // The id "rehearsal-api-key" passes, "browser-login" doesn't. With no match the loop is skipped
  // and the first refusal is thrown.
  const keyMethods = (agent.about.authMethods ?? []).filter(({ id }) => KEY_METHOD.test(id));
  let opened = await open().catch(unlessSignedOut);
  for (const { id: methodId } of keyMethods) {
    if (!("failure" in opened)) break;
    const signIn = { ...limits, withinMs: SIGN_IN_WITHIN_MS };
    const isSignedIn = await agent
      .request(methods.agent.authenticate, { methodId }, signIn)
      .then(() => true)
      .catch(() => false);
    // A failed sign-in leaves the old refusal in place, and the next method gets its try. An error
    // other than a missing sign-in is thrown at once.
    if (isSignedIn) opened = await open().catch(unlessSignedOut);
  }
  if ("failure" in opened) throw opened.failure;
  const { sessionId } = opened;
  return {
    id: sessionId,
    options: openSessionOptions(agent, sessionId, opened, options.effortOption),
  };
}

/** Goes on in a session that an earlier process of the agent has left; null when that can't be. */
export async function resumeAgentSession(
  agent: ConnectedAgent,
  id: string,
  options: Options,
): Promise<OpenAgentSession | null> {
  const { signal, effortOption } = options;
  const { loadSession, sessionCapabilities } = agent.about.agentCapabilities ?? {};
  const { resume, load } = methods.agent.session;
  if (!loadSession && !sessionCapabilities?.resume) return null;
  // Resume goes before load when the agent offers both.
  const method = sessionCapabilities?.resume ? resume : load;
  const limits = { code: "ACPInitError", signal, withinMs: OPEN_WITHIN_MS } as const;
  try {
    const answer = await agent.request(
      method,
      { sessionId: id, ...placeOf(agent, options) },
      limits,
    );
    return { id, options: openSessionOptions(agent, id, answer ?? {}, effortOption) };
  } catch {
    // An abort must not pass for a session that can't be resumed, or the caller would go on and
    // open a new one.
    signal.throwIfAborted();
    return null;
  }
}

const placeOf = ({ about }: ConnectedAgent, { cwd, mcpServers = {} }: Options) => ({
  cwd,
  mcpServers: toAcpServers(mcpServers, about.agentCapabilities?.mcpCapabilities),
});

/**
 * Makes a value of the one error that signing in can cure, so that the loop can test for it.
 */
function unlessSignedOut(error: unknown): { failure: AgentFailure } {
  if (error instanceof AgentFailure && error.code === "ACPAuthRequired") return { failure: error };
  throw error;
}
