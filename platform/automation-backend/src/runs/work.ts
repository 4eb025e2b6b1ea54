import type { Automation } from "../store/automation.ts";
import type { FinalStatus, Run, RunChanges } from "../store/run.ts";
import type { AgentServer } from "./agent-server.ts";

export type Ending = { status: FinalStatus } & Omit<RunChanges, "status">;

/** What an agent or a script does for one run. */
export type Work = {
  /**
   * Resolves with how it has ended. Goes on where it stands after a restart of any of the servers. When
   * the signal fires it only lets go.
   */
  perform(signal: AbortSignal): Promise<Ending>;
  /** Stops what it has begun on the agent server. */
  stop(signal: AbortSignal): Promise<void>;
};

export type Task = {
  run: Run;
  automation: Automation;
  server: AgentServer;
  /** The run's own folder. */
  folder: string;
  /** Gives what `EVENT_FILE` is to hold. It may be large: hand it on, and let go of it. */
  readEvent: () => Promise<string>;
  /** Writes down how the run gets on. */
  note: (changes: RunChanges) => Promise<void>;
};

export const POLL_MS = 1000;

/** Where an agent or a script finds the event that has started its run. */
export const EVENT_FILE = "event.json";
