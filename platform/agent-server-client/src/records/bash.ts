export type BashCommand = {
  command: string;
  /** Below the home directory when it is relative or absent. */
  cwd?: string;
  /** Seconds. */
  timeout?: number;
  command_id?: string;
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
};

export type BashEventQuery = {
  kind__eq?: string;
  command_id__eq?: string;
  sort_order?: "TIMESTAMP" | "TIMESTAMP_DESC";
  page_id?: string;
};
