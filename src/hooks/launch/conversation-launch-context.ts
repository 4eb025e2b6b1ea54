import type { QueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";

/** Where a conversation starts, and what the caller wants it to run with. */
export type ConversationLaunchContext = {
  queryClient: QueryClient;
  /** That of the active backend: a launch for any other one fails. */
  backendId: string;
  orgId: string | null;
  /** Without it the backend's active agent profile is taken. */
  agentProfileId?: string | null;
  /** Goes before the LLM profile that the agent profile names. */
  llmProfile?: string;
};

/** What must stay the active environment until the conversation is created. */
export function getLaunchEnvironment({
  backendId,
  orgId,
}: ConversationLaunchContext): ActiveBackend {
  return { backend: { ...getActiveBackend().backend, id: backendId }, orgId };
}

/** A cloud may also choose by itself what a conversation runs with. */
export const needsProfile = (context: ConversationLaunchContext): boolean =>
  offers(getLaunchEnvironment(context).backend, "profilesOnly");
