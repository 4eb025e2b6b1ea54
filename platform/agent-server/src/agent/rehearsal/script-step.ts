import type {
  ExecutionStatus,
  SecurityRisk,
  ToolRecord,
  UsageMetrics,
} from "@velquin/agent-server-client";
import type { NewEvent } from "../agent-session.ts";

export type ScriptStep =
  /** Speaks; `brokenOff` is a first attempt that comes to nothing. */
  | { say: string; id?: string; reasoning?: string; brokenOff?: string }
  /** Really calls a tool. */
  | { use: string; input: Record<string, unknown>; risk?: SecurityRisk }
  /** Shows the call of a tool that is not here. */
  | { pretend: string; action: ToolRecord; observation: ToolRecord }
  | { event: NewEvent }
  | { tell: string }
  | { usage: UsageMetrics; of: string }
  | { awaitMessage: string }
  | { end: ExecutionStatus };
