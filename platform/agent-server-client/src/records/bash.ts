export type BashCommand = {
  command: string;
  /** Below the home directory when it is relative or absent. */
  cwd?: string;
  /** Seconds. */
  timeout?: number;
  command_id?: string;
  /** Laid over the server's own variables. Nobody gets to see them: neither here nor in the output. */
  environment?: Record<string, string>;
  /** Whether the command gets the user's saved secrets as variables, too. */
  with_secrets?: boolean;
};

/** A command that goes on without its caller, who finds it again by this id. */
export type StartedBashCommand = BashCommand & { command_id: string };

export type BashCommandState = {
  command_id: string;
  /** "lost" when it has ended with its server, and not by itself. */
  status: "running" | "ended" | "lost";
  /** Null until it has ended; -1 when its time was up or somebody has stopped it. */
  exit_code: number | null;
};

export type BashResult = {
  command_id: string;
  command: string;
  /** -1 when the time was up. */
  exit_code: number;
  stdout: string;
  stderr: string;
  /** Both streams together, unless they are long. */
  output?: string;
};

export type BashEvent = {
  kind: string;
  command_id: string;
  timestamp: string;
  order?: number;
  stdout?: string | null;
  stderr?: string | null;
  /** Only of the last event, which has the kind "BashExit". */
  exit_code?: number;
};

export type BashEventQuery = {
  kind__eq?: string;
  command_id__eq?: string;
  sort_order?: "TIMESTAMP" | "TIMESTAMP_DESC";
  page_id?: string;
};
