export type RunStatus = "PENDING" | "RUNNING" | "COMPLETED" | "FAILED" | "CANCELLED" | "SKIPPED";
export type FinalStatus = Exclude<RunStatus, "PENDING" | "RUNNING">;

/** What other programs that write into the table of runs don't know. */
export type RunDetails = {
  startedBy: "cron" | "event" | "manual";
  /** The minute of the schedule for which it runs. */
  scheduledFor?: string;
  /** A few words about what it is doing, or was when it failed. */
  phase?: string | null;
  /** More about a failure, for the page. */
  statusDetail?: Record<string, unknown>;
  /** What the agent said when it finished. */
  finishResponse?: unknown;
  /** How it ends once the agent server has stopped what it has begun there. */
  ending?: { status: FinalStatus; error?: string | null };
};

export type Run = {
  id: string;
  automationId: string;
  status: RunStatus;
  /** Null until the conversation has begun. It is the run's own id: so a restart begins none twice. */
  conversationId: string | null;
  /** The agent server's command that runs the script. */
  commandId: string | null;
  error: string | null;
  /** In US dollars. */
  cost: number | null;
  createdAt: string;
  startedAt: string | null;
  completedAt: string | null;
  /** When it has taken too long. */
  timeoutAt: string | null;
  sandboxId: string | null;
  /** Whether an event that it can still be asked for has started it. */
  hasEvent: boolean;
  /** Null for a run that another program has written down. */
  details: RunDetails | null;
};

/** What may change while a run is active. Details are laid over those that there are. */
export type RunChanges = Partial<
  Pick<
    Run,
    "conversationId" | "commandId" | "error" | "cost" | "startedAt" | "timeoutAt" | "sandboxId"
  > & { status: "RUNNING"; details: Partial<RunDetails> }
>;
