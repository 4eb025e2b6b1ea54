/*
 * Builds a session whose history, frames, statuses and usage are kept in plain arrays, so that
 * what an agent does with it can be looked at afterwards. The session's methods write to the very
 * arrays that the caller gets back, so these fill up while the agent runs. Only the working folder
 * is on disk: it is made before the session and stays until `close` is called. `stop` aborts the
 * signal that the session carries, which is how a test cuts off work in progress.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { randomUUID } from "node:crypto";
import type {
  ConversationEvent,
  ExecutionStatus,
  StartConversationRequest,
  StreamFrame,
  UsageMetrics,
} from "@velquin/agent-server-client";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { keyPlacesIn } from "../../../server-kit/src/secrets/stack-keys.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession } from "./agent-session.ts";
import { say } from "./speak.ts";

/** A conversation in memory, with a real folder to work in. */
export async function openTestSession(
  options: {
    request?: Partial<StartConversationRequest>;
    model?: ModelAccess;
    environment?: Record<string, string>;
    accepts?: boolean;
  } = {},
) {
  // `mkdtemp` adds random characters to the prefix, so sessions that are open at the same time do
  // not share a folder.
  const workingDirectory = await mkdtemp(join(tmpdir(), "agent-"));
  const events: ConversationEvent[] = [];
  const frames: StreamFrame[] = [];
  const statuses: ExecutionStatus[] = [];
  const usage: [string, UsageMetrics][] = [];
  const stop = new AbortController();
  const session: AgentSession = {
    conversationId: randomUUID(),
    workingDirectory,
    profile: null,
    llmProfiles: {
      all: () => [],
      available: () => [],
      access: () => null,
      router() {
        throw new Error("There is no router.");
      },
      switchTo: (name) => name,
    },
    skills: () => Promise.resolve([]),
    notedProject: null,
    noteDraft: () => () => {},
    project: null,
    runTask: null,
    browser: null,
    mcpServers: null,
    request: {
      agent_profile_id: "",
      workspace: { kind: "LocalWorkspace", working_dir: workingDirectory },
      client_tools: [],
      confirmation_policy: { kind: "NeverConfirm" },
      max_iterations: 20,
      stuck_detection: true,
      autotitle: true,
      worktree: false,
      tags: {},
      ...options.request,
    },
    signal: stop.signal,
    // This is the live array and no copy: a history that was taken earlier grows with later
    // appends.
    history: () => events,
    append(event) {
      // The event is spread last, so an id or timestamp that it brings along wins over the new
      // one.
      const stored = { id: randomUUID(), timestamp: new Date().toISOString(), ...event };
      events.push(stored);
      return Promise.resolve(stored);
    },
    send: (frame) => void frames.push(frame),
    setStatus: (status) => Promise.resolve(void statuses.push(status)),
    recordUsage: (id, metrics) => Promise.resolve(void usage.push([id, metrics])),
    spent: () => usage.reduce((sum, [, metrics]) => sum + metrics.accumulated_cost, 0),
    // Decides at once. `??` lets an explicit `false` through, with which `askUser` stores a
    // rejection and `performAction` gives "refused".
    waitForConfirmation: () => Promise.resolve(options.accepts ?? true),
    model: () => Promise.resolve(options.model ?? null),
    secrets: () => Promise.resolve(options.environment ?? {}),
    environment: () => Promise.resolve(options.environment ?? {}),
    keyPlaces: keyPlacesIn({}),
    mask: () => openSecretMask(Object.values(options.environment ?? {})),
  };
  return {
    session,
    events,
    frames,
    statuses,
    usage,
    stop: () => stop.abort(),
    tell: (text: string) => say(session, "user", { text }),
    // The folder may have been filled, hence `recursive`; the retries help where a process still
    // holds a file in it for a moment.
    close: () => rm(workingDirectory, { recursive: true, maxRetries: 5 }),
  };
}
