import { setTimeout as sleep } from "node:timers/promises";
import {
  AgentProfilesClient,
  BashClient,
  ConversationClient,
  ConversationEventsClient,
  FileClient,
  HooksClient,
  SettingsClient,
} from "@velquin/agent-server-client";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";

export type AgentServerAccess = { host: string; apiKey: string };

/** A start may fetch plugins first. */
const START_MS = 300_000;
const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 5000;
/** A server that takes over from a killed one has found all of its conversations after this time. */
const SETTLED_AFTER_MS = 70_000;

/** Busy, starting, not there, or without room on its disk. */
const PASSING = [408, 409, 429, 502, 503, 504, 507];

export type AgentServer = ReturnType<typeof openAgentServer>;

/** The server on which all runs take place. It may be away for a while, and its runs wait for it. */
export function openAgentServer(access: AgentServerAccess) {
  let lastTrouble = 0;
  const clients = {
    conversations: new ConversationClient({ ...access, timeout: START_MS }),
    profiles: new AgentProfilesClient(access),
    settings: new SettingsClient(access),
    hooks: new HooksClient(access),
    files: new FileClient(access),
    commands: new BashClient(access),
  };

  /** Asks again until the server answers or the signal fires. What it refuses is thrown in words. */
  async function reach<Answer>(ask: () => Promise<Answer>, signal: AbortSignal): Promise<Answer> {
    for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
      signal.throwIfAborted();
      try {
        return await ask();
      } catch (error) {
        const status = statusOf(error);
        if (status !== null && !PASSING.includes(status)) throw new Error(explain(error, status));
        lastTrouble = Date.now();
      }
      await sleep(pause, undefined, { signal });
    }
  }

  return {
    ...clients,
    eventsOf: (conversationId: string) =>
      new ConversationEventsClient({ baseUrl: access.host, apiKey: access.apiKey, conversationId }),

    reach,

    /** Whether what it doesn't know is not there. */
    knowsAll: () => Date.now() - lastTrouble > SETTLED_AFTER_MS,

    /** Waits for no answer any more. */
    close(): void {
      for (const client of Object.values(clients)) client.close();
    },
  };
}

/** Null when there was no answer. */
function statusOf(error: unknown): number | null {
  return isRecord(error) && error.name === "HttpError" ? Number(error.status) : null;
}

function explain(error: unknown, status: number): string {
  const response = isRecord(error) && isRecord(error.response) ? error.response : {};
  if (status === 401)
    return "The agent server refuses the key of the automations. Start both anew.";
  const reason = response.exception ?? response.detail;
  return typeof reason === "string" ? reason : `The agent server has answered ${status}.`;
}

/** What the answer to a question about one thing is when that thing isn't there. */
export async function orNull<Answer>(answer: Promise<Answer>): Promise<Answer | null> {
  return answer.catch((error: unknown) => {
    if (statusOf(error) === 404) return null;
    throw error;
  });
}
