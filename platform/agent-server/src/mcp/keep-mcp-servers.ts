import { setTimeout as sleep } from "node:timers/promises";
import type { Tool } from "@modelcontextprotocol/client";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { connectMcpServer, type McpConnection } from "./connect-mcp-server.ts";
import { McpServerSetup } from "./mcp-server-setup.ts";
import { openToolNames } from "./name-tools.ts";
import type { SignIns } from "./sign-in/keep-sign-ins.ts";

/** So long the agent waits for a server. Then it goes on, and gets the tools once they are there. */
const PATIENCE_MS = 10_000;
const RETRY_AFTER_MS = 30_000;
/** The user may have mended a server that failed before, and ask for its tools at once. */
const RETRY_PATIENCE_MS = 3000;
/** Language models take only so much, of all servers together and with every request. */
const MAX_TOOLS = 100;
const MAX_LENGTH = 200_000;

/** By name, with their credentials. */
export type McpServers = Record<string, Record<string, unknown>>;

export type OfferedTool = Pick<McpConnection, "call"> & {
  /** By which the agent calls it. */
  name: string;
  tool: Tool;
};

export type KeptMcpServers = ReturnType<typeof keepMcpServers>;

type Attempt = {
  /** Other settings need another connection. */
  setup: string;
  /** Since when the agent has waited for this server. */
  since: number;
  stop: AbortController;
  /** Resolves when the server is there or has failed. */
  ended: Promise<void>;
  connection: McpConnection | null;
  failure: { reason: string; at: number } | null;
  /** What the agent was last told about this server. */
  told: string | null;
};

/**
 * The MCP servers of one conversation. They are connected when the agent first has something to do, and
 * anew when a connection has ended or its settings have changed.
 */
export function keepMcpServers(
  findServers: () => McpServers,
  { signIns, ...options }: { home: string; mask: () => SecretMask; signIns?: SignIns },
) {
  const attempts = new Map<string, Attempt>();
  const nameOf = openToolNames();
  let updating: Promise<void> = Promise.resolve();
  let isClosed = false;

  function begin(stored: McpServers[string], last: Attempt | undefined): Attempt {
    const now = Date.now();
    const attempt: Attempt = {
      setup: JSON.stringify(stored),
      since: last?.failure ? Math.max(last.since, now - PATIENCE_MS + RETRY_PATIENCE_MS) : now,
      stop: new AbortController(),
      ended: Promise.resolve(),
      connection: null,
      failure: null,
      told: last?.told ?? null,
    };
    const connect = async () => {
      const setup = McpServerSetup.safeParse(stored).data;
      if (!setup) throw new Error("Its settings are incomplete. Enter them again.");
      const { signal } = attempt.stop;
      const signIn = signIns?.providerFor(setup);
      attempt.connection = await connectMcpServer(setup, { ...options, signal, signIn });
    };
    attempt.ended = connect().catch((error: unknown) => {
      const reason = error instanceof Error ? error.message : String(error);
      attempt.failure = { reason, at: Date.now() };
    });
    return attempt;
  }

  /** Connects to whatever isn't connected, and lets go of what is no longer wanted. */
  async function update(): Promise<void> {
    const wanted = findServers();
    for (const [server, attempt] of attempts) {
      const isSame = JSON.stringify(wanted[server]) === attempt.setup;
      if (isSame && isFit(attempt)) continue;
      await end(attempt);
      if (!isSame) attempts.delete(server);
    }
    for (const [server, stored] of Object.entries(wanted)) {
      const last = attempts.get(server);
      if (isClosed || (last && isFit(last))) continue;
      attempts.set(server, begin(stored, last));
    }
  }

  return {
    /** What the servers offer now, under names that aren't taken, and what is wrong with the others. */
    async look(taken: ReadonlySet<string>): Promise<{ offers: OfferedTool[]; news: string[] }> {
      // One at a time, or a connection could be lost sight of.
      const updated = updating.then(update);
      updating = updated.catch(() => {});
      await updated;
      await Promise.all([...attempts.values()].map(waitFor));
      const offers: OfferedTool[] = [];
      const news: string[] = [];
      let length = 0;
      for (const [server, attempt] of attempts) {
        const { connection, told } = attempt;
        const tools = connection?.tools() ?? [];
        const usable = new Set<string>();
        for (const tool of tools) {
          const nextLength = length + JSON.stringify(tool).length;
          const isKnown = usable.has(tool.name) || !/\w/.test(tool.name);
          if (!connection || isKnown || offers.length >= MAX_TOOLS || nextLength > MAX_LENGTH)
            continue;
          length = nextLength;
          usable.add(tool.name);
          offers.push({ name: nameOf(server, tool.name, taken), tool, call: connection.call });
        }
        attempt.told = findProblem(attempt, tools.length, usable.size);
        if (attempt.told && attempt.told !== told) {
          news.push(`The MCP server "${server}" ${attempt.told}`);
        }
      }
      return { offers, news };
    },
    async close(): Promise<void> {
      isClosed = true;
      await updating;
      await Promise.all([...attempts.values()].map(end));
    },
  };
}

/** False when the connection has ended, or it is time to try again. */
function isFit({ connection, failure }: Attempt): boolean {
  if (failure) return Date.now() < failure.at + RETRY_AFTER_MS;
  return connection?.isOpen() ?? true;
}

async function waitFor({ ended, since }: Attempt): Promise<void> {
  const patience = Math.max(0, since + PATIENCE_MS - Date.now());
  await Promise.race([ended, sleep(patience, undefined, { ref: false })]);
}

async function end(attempt: Attempt): Promise<void> {
  attempt.stop.abort();
  await attempt.ended;
  await attempt.connection?.close();
}

function findProblem(
  { connection, failure, told }: Attempt,
  offered: number,
  usable: number,
): string | null {
  if (failure) return `can't be used. ${failure.reason}`;
  if (!connection) return told ?? "has not answered yet. Its tools will be there once it has.";
  if (usable === offered) return null;
  return `offers ${offered} tools. Only ${usable} can be used: the others are nested too deeply, have no name of their own, or are too many.`;
}
