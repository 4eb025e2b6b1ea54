/*
 * Keeps the sessions and moves them through their states. Every move goes through `changeStatus`,
 * which also closes connections and pauses, resumes or ends the sandbox. `create`, `resume` and
 * `destroy` put a session into a passing state and leave it to `continueAs` to finish after a
 * step, while their callers already have an answer. The sockets in `connections` are added and
 * removed by the port forwarding.
 */
import { setTimeout as pause } from "node:timers/promises";
import type { WebSocket } from "ws";
import type { Team } from "./accounts.ts";
import type { Configuration } from "./configurations.ts";
import { refuse } from "./refuse.ts";
import type { Sandbox } from "./start-sandbox.ts";

/**
 * A list and not just a type, so that requests can be checked against it at run time.
 */
export const STATUSES = [
  "PROVISIONING",
  "READY",
  "PAUSED",
  "RESUMING",
  "DESTROYING",
  "DESTROYED",
  "FAILED",
] as const;
type Status = (typeof STATUSES)[number];

export type Closing = { code: number; reason: string };

export type Session = {
  id: string;
  name: string;
  team: Team;
  configuration: Configuration;
  status: Status;
  createdAt: Date;
  lastUsedAt: Date;
  sandbox: Sandbox;
  /** "HOST:PORT" to which connections go. */
  guest: string;
  /** Until then nothing accepts on its port. */
  opensAt: number;
  /** What a test lets happen to all its connections. */
  closing: Closing | null;
  connections: Set<WebSocket>;
};

type Options = {
  /** How long a session stays in each passing state. */
  stepMs: number;
  openSandbox: () => Promise<Sandbox>;
};

export type Sessions = ReturnType<typeof openSessions>;

export const GONE: Closing = { code: 4001, reason: "The session no longer exists." };

export function openSessions({ stepMs, openSandbox }: Options) {
  const sessions = new Map<string, Session>();

  function closeConnections({ connections }: Session, { code, reason }: Closing): void {
    // Only starts the closing. Each socket leaves the set on its own close event.
    for (const connection of connections) connection.close(code, reason);
  }

  /** Goes on after a step, unless something else has happened to the session. */
  async function continueAs(session: Session, next: Status): Promise<void> {
    // If a session is destroyed during its 500 ms of PROVISIONING, the waiting step finds
    // DESTROYING in place of the status it remembered and does nothing, so the session doesn't
    // turn READY again.
    const { status } = session;
    // With `ref: false` the timer doesn't keep the process alive.
    await pause(stepMs, undefined, { ref: false });
    if (session.status === status) await changeStatus(session, next);
  }

  async function changeStatus(session: Session, status: Status): Promise<void> {
    // Read before the status is overwritten. Whatever follows a pause resumes the sandbox, even a
    // destruction, which then ends a running sandbox and not a paused one.
    const wasPaused = session.status === "PAUSED";
    // Set before anything is awaited, so connections that arrive meanwhile are already judged by
    // the new status.
    session.status = status;
    if (status === "PAUSED") {
      closeConnections(session, { code: 4011, reason: "The session is paused." });
      await session.sandbox.pause();
    } else if (wasPaused) await session.sandbox.resume();
    if (status === "DESTROYING" || status === "FAILED") {
      closeConnections(session, GONE);
      await session.sandbox.end();
    }
  }

  return {
    listOf: (team: Team) => [...sessions.values()].filter((session) => session.team === team),

    find: (id: string): Session | undefined => sessions.get(id),

    async create(team: Team, configuration: Configuration, name: string): Promise<Session> {
      // Opened before the session is stored, so if this fails no session is left behind.
      const sandbox = await openSandbox();
      const session: Session = {
        id: crypto.randomUUID(),
        name,
        team,
        configuration,
        status: "PROVISIONING",
        createdAt: new Date(),
        lastUsedAt: new Date(0),
        sandbox,
        guest: sandbox.guest,
        opensAt: 0,
        closing: null,
        connections: new Set(),
      };
      sessions.set(session.id, session);
      // Not awaited, so the caller gets the session while it is still PROVISIONING.
      void continueAs(session, "READY");
      return session;
    },

    pause: async (session: Session): Promise<void> => {
      if (!session.configuration.canPause)
        throw refuse(409, "A session that is kept warm can't be paused.");
      // Pausing twice is no error, but pausing in any other state than READY is a conflict.
      if (session.status === "PAUSED") return;
      if (session.status !== "READY")
        throw refuse(409, "Only a session that is ready can be paused.");
      await changeStatus(session, "PAUSED");
    },

    resume: async (session: Session): Promise<void> => {
      if (session.status === "READY" || session.status === "RESUMING") return;
      if (session.status !== "PAUSED") throw refuse(409, "Only a paused session can be resumed.");
      // Counted from before the sandbox resumes. READY comes one step after it has resumed, so for
      // a while a ready session may still refuse connections.
      session.opensAt = Date.now() + 2 * stepMs;
      await changeStatus(session, "RESUMING");
      void continueAs(session, "READY");
    },

    destroy: async (session: Session): Promise<void> => {
      // Covers DESTROYING and DESTROYED. A FAILED session can still be destroyed, which calls
      // `end` on its sandbox again.
      if (session.status.startsWith("DESTROY")) return;
      await changeStatus(session, "DESTROYING");
      // The session stays in the map as DESTROYED, so it can still be found and listed.
      void continueAs(session, "DESTROYED");
    },

    changeStatus,
    closeConnections,

    async close(): Promise<void> {
      // Includes sandboxes of destroyed sessions, so `end` has to bear a repeated call.
      await Promise.all([...sessions.values()].map(({ sandbox }) => sandbox.end()));
    },
  };
}
