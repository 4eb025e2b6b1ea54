/*
 * Finds where a run's command has run and reads its output from there. useOutputPlace first
 * settles on a place that is being searched for, closed for a known reason or open with a host;
 * only an open place, together with a command id, lets the query in useRunOutput run. A failure of
 * that query is then sorted by isUnreachable into an obstacle or a plain error, so callers get at
 * most one of the two.
 */
import type { BashEvent } from "@velquin/agent-server-client";
import { skipToken, useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { BashService, type CommandHost } from "#/api/bash-service.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudSandbox } from "#/hooks/cloud/use-cloud-sandbox.ts";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import type { AutomationRun } from "#/types/automation.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/** Why nothing can be read where the command has run. */
export type OutputObstacle =
  "conversation-missing" | "missing" | "paused" | "starting" | "errored" | "unreachable";

type OutputPlace =
  | { state: "searching" }
  | { state: "closed"; obstacle: OutputObstacle }
  | { state: "open"; host: CommandHost };

const AGENT_SERVER_EXPOSED_URL_NAME = "AGENT_SERVER";

const SANDBOX_OBSTACLES: ReadonlyMap<string | null | undefined, OutputObstacle> = new Map([
  ["MISSING", "missing"],
  ["PAUSED", "paused"],
  ["STARTING", "starting"],
  ["ERROR", "errored"],
]);

const closed = (obstacle: OutputObstacle): OutputPlace => ({ state: "closed", obstacle });

function describeSandbox(
  status: string | null | undefined,
  conversationUrl: string | null | undefined,
  sessionApiKey: string | null | undefined,
): OutputPlace {
  // A status in the map wins over an address. Any other status, even none, goes by the address:
  // without one the sandbox counts as missing, with one it is open.
  const obstacle = SANDBOX_OBSTACLES.get(status);
  if (obstacle) return closed(obstacle);
  if (!conversationUrl) return closed("missing");
  return { state: "open", host: { conversationUrl, sessionApiKey: sessionApiKey ?? null } };
}

/** A cloud's runs have sandboxes of their own, most of which are gone soon. */
function useOutputPlace({ conversation_id, sandbox_id }: AutomationRun): OutputPlace {
  const hasSandboxes = offers(useActiveBackend().backend, "sandboxes");
  // At most one of the two lookups gets an id, and the conversation goes first. Both hooks are
  // still called at each render, as React needs the same hooks in the same order, so the returns
  // come after them.
  const conversationId = (hasSandboxes && conversation_id) || null;
  const conversation = useUserConversation(conversationId);
  const sandboxId = (!conversationId && sandbox_id) || null;
  const sandbox = useCloudSandbox(sandboxId);
  if (!hasSandboxes) return { state: "open", host: null };
  if (conversationId) {
    if (conversation.isLoading) return { state: "searching" };
    const record = conversation.data;
    return record
      ? describeSandbox(record.sandbox_status, record.conversation_url, record.session_api_key)
      : closed("conversation-missing");
  }
  if (sandbox.isLoading) return { state: "searching" };
  if (sandbox.isError) return closed("unreachable");
  const { status, exposed_urls, session_api_key } = sandbox.data ?? {};
  const address = exposed_urls?.find(({ name }) => name === AGENT_SERVER_EXPOSED_URL_NAME)?.url;
  return describeSandbox(status, address, session_api_key);
}

/** A sandbox that has ended since doesn't answer, or its cloud answers in its place. */
function isUnreachable(error: unknown): boolean {
  // A status, if there is one, decides alone: 404 or 503 means unreachable, while 401 stays an
  // error to show. Without one the name of the error or of its cause decides, as fetch rejects
  // with a TypeError when the network fails.
  const status = getHttpStatus(error);
  if (status !== undefined) return status === 404 || status >= 500;
  const names = [error, (error as Error).cause].map((cause) => (cause as Error | undefined)?.name);
  return names.some((name) => ["TypeError", "AbortError", "TimeoutError"].includes(name ?? ""));
}

export type RunOutput = {
  events: BashEvent[] | undefined;
  isLoading: boolean;
  obstacle: OutputObstacle | null;
  error: Error | null;
};

/** What the script of a run has printed. */
export function useRunOutput(run: AutomationRun): RunOutput {
  const active = useActiveBackend();
  const commandId = run.bash_command_id;
  const place = useOutputPlace(run);
  const host = place.state === "open" ? place.host : null;
  const { data, error, isLoading } = useQuery({
    queryKey: ["bash-command-output", commandId, host, active.backend.id, active.orgId],
    queryFn:
      commandId && place.state === "open"
        ? () => connect(active, BashService).listOutputs(host, commandId)
        : skipToken,
    staleTime: 60_000,
    gcTime: 5 * 60_000,
    retry: false,
  });
  if (place.state === "closed") {
    return { events: undefined, isLoading: false, obstacle: place.obstacle, error: null };
  }
  const isSandboxGone = host !== null && error !== null && isUnreachable(error);
  // A skipped query isn't loading, so the search for the place is added here; else the output
  // would look empty in the meantime.
  return {
    events: data,
    isLoading: isLoading || place.state === "searching",
    obstacle: isSandboxGone ? "unreachable" : null,
    error: isSandboxGone ? null : error,
  };
}
