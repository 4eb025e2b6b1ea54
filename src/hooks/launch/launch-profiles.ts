import type { QueryKey } from "@tanstack/react-query";
import type { AgentProfile } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { connect } from "#/api/connect.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { AGENT_PROFILES_QUERY_KEYS, LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import {
  type ConversationLaunchContext,
  getLaunchEnvironment,
} from "./conversation-launch-context.ts";

/** A list that the page already holds is asked for again only when a change has made it stale. */
function readList<List>(
  context: ConversationLaunchContext,
  key: QueryKey,
  readFrom: (environment: ActiveBackend) => Promise<List>,
): Promise<List> {
  return context.queryClient.fetchQuery({
    queryKey: [...key, context.backendId, context.orgId],
    queryFn: () => readFrom(getLaunchEnvironment(context)),
    staleTime: Infinity,
    meta: { disableToast: true },
  });
}

export const readAgentProfiles = (context: ConversationLaunchContext) =>
  readList(context, AGENT_PROFILES_QUERY_KEYS.all, (environment) =>
    connect(environment, AgentProfilesService).listProfiles(),
  );

/** Null when nobody can tell. */
export const readLlmProfiles = (context: ConversationLaunchContext) =>
  readList(context, LLM_PROFILES_QUERY_KEYS.all, (environment) =>
    connect(environment, ProfilesService).listProfiles(),
  ).catch(() => null);

/** The whole profile, of which the list tells only a part; null when nobody can tell. */
export async function readAgentProfile(
  context: ConversationLaunchContext,
  name: string,
): Promise<AgentProfile | null> {
  const { queryClient, backendId, orgId } = context;
  const answer = await queryClient
    .fetchQuery({
      queryKey: AGENT_PROFILES_QUERY_KEYS.detail(backendId, orgId, name),
      queryFn: () => connect(getLaunchEnvironment(context), AgentProfilesService).getProfile(name),
      meta: { disableToast: true },
    })
    .catch(() => null);
  return answer?.profile ?? null;
}
