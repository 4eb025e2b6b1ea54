import { runCommand } from "../../../server-kit/src/programs/run-command.ts";
import type { AgentSession } from "./agent-session.ts";

/** With this exit code a hook forbids what it was told about. */
const BLOCKED = 2;
const MAX_OUTPUT_BYTES = 10_000;
const DEFAULT_TIMEOUT_S = 60;

/**
 * Runs the conversation's hooks for an event, each with the facts as JSON on its standard input.
 * Gives the reason of the hook that forbids to go on, or null.
 */
export async function runHooks(
  session: AgentSession,
  event: "session_start" | "pre_tool_use" | "post_tool_use" | "stop",
  facts: { tool_name?: string } & Record<string, unknown> = {},
): Promise<string | null> {
  const config = "agent" in session.request ? undefined : session.request.hook_config;
  for (const { matcher, hooks } of config?.[event] ?? []) {
    if (facts.tool_name && !matches(matcher, facts.tool_name)) continue;
    for (const { type = "command", command, timeout = DEFAULT_TIMEOUT_S, async } of hooks) {
      if (type !== "command") continue;
      const result = runCommand({
        command,
        cwd: session.workingDirectory,
        env: await session.environment(command),
        timeoutMs: timeout * 1000,
        signal: session.signal,
        maxOutputBytes: MAX_OUTPUT_BYTES,
        mask: session.mask(),
        input: JSON.stringify({ event, conversation_id: session.conversationId, ...facts }),
      });
      if (async) {
        result.catch(() => {});
        continue;
      }
      const { exitCode, stdout, stderr } = await result;
      const blocked = exitCode === BLOCKED;
      const reason = stderr.trim() || `The hook "${command}" forbids it.`;
      await session.append({
        kind: "HookExecutionEvent",
        source: "hook",
        hook_event_type: event,
        ...(facts.tool_name && { tool_name: facts.tool_name }),
        hook_command: command,
        success: exitCode === 0,
        blocked,
        exit_code: exitCode,
        ...(blocked && { reason }),
        stdout,
        stderr,
      });
      if (blocked) return reason;
    }
  }
  return null;
}

function matches(matcher: string | undefined, toolName: string): boolean {
  return !matcher || matcher === "*" || new RegExp(`^(?:${matcher})$`).test(toolName);
}
