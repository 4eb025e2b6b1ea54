/*
 * Works out for each checklist item whether the user has done it, from settings, secrets, LLM
 * profiles, conversations and automations, and from flags kept in the browser. Small hooks reduce
 * their queries to true, false or null, and useChecklistCompletion gathers the answers in one
 * record keyed by item id. Null stands for an answer that is still loading, so a hook that stayed
 * at null would keep the list from appearing.
 */
import { useSyncExternalStore } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useAutomations } from "#/hooks/automations/use-automations.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { isAcpSubscriptionCredential } from "#/utils/acp/credentials.ts";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";
import { isSubscriptionLlmConfig } from "#/utils/profiles/llm-auth-type.ts";
import { extractModelAndProvider } from "#/utils/profiles/model-id.ts";
import { REHEARSAL_PROVIDER } from "#/utils/profiles/providers.ts";
import type { ChecklistItemId } from "./checklist-items.ts";
import { useHasVisitedCustomize } from "./customize-visit.ts";

/**
 * The key holds no backend id, so the mark applies whichever backend is active.
 */
const slackInviteOpened = createBrowserFlag("velquin-checklist-slack-invite-opened");

export const markSlackInviteOpened = () => slackInviteOpened.write(true);

/**
 * The order of the checks matters: loading gives null, profiles for rehearsal alone give false,
 * and only then can one of the three signs below give true.
 */
function useHasLlm(): boolean | null {
  const { backend } = useActiveBackend();
  const { data: settings } = useSettings();
  const { data: llmProfiles, isLoading } = useLlmProfiles();
  const { isConfigured } = useLlmConfigured();
  const llm = settings?.agent_settings.llm;
  if (isLoading) return null;
  // Who only tries things out still has the key ahead of them.
  const models =
    llmProfiles?.profiles.map(({ model }) => extractModelAndProvider(model ?? "")) ?? [];
  // The length test is needed because every() is true for an empty array: without it, a user with
  // no profiles would get false here even with a usable model in the settings. A single profile of
  // another provider is enough to go on to the checks below.
  if (models.length > 0 && models.every(({ provider }) => provider === REHEARSAL_PROVIDER)) {
    return false;
  }
  return (
    isConfigured ||
    (llmProfiles?.profiles.some(({ api_key_set }) => api_key_set) ?? false) ||
    // The model in the settings answers nobody where conversations start from profiles alone.
    (!offers(backend, "profilesOnly") &&
      Boolean(llm?.model) &&
      (settings?.llm_api_key_set === true || isSubscriptionLlmConfig(llm)))
  );
}

/** The newest ones may all belong to planning agents, which no list shows. */
const NEWEST_COUNT = 20;

/** A start or a deletion has the lists of conversations read anew, and with them this. */
function useHasConversation(): boolean | null {
  const { data, isLoading } = useBackendList(
    [...CONVERSATION_QUERY_KEYS.lists, "latest"],
    (environment) =>
      connect(environment, AgentServerConversationService).searchConversations(NEWEST_COUNT),
    { retry: false },
  );
  // A failed request leaves no data, which counts as 0 conversations and gives false. Null instead
  // would hold back the whole checklist.
  return isLoading ? null : (data?.items.length ?? 0) > 0;
}

/**
 * The list is asked for only once health says "ok", and with one item per page, as just the total
 * matters. With the status "starting" the list stays disabled and 0 > 0 gives false; with "ok" and
 * a total of 1 the item is done.
 */
function useHasAutomation(): boolean | null {
  const health = useAutomationHealth({ isFollowed: false });
  const list = useAutomations({ pageSize: 1, enabled: health.data?.status === "ok" });
  return health.isLoading || list.isLoading ? null : (list.data?.total ?? 0) > 0;
}

/** What the user has done already. Null while it is being asked for the first time. */
export function useChecklistCompletion(): Record<ChecklistItemId, boolean | null> {
  const { data: secrets, isLoading } = useSearchSecrets();
  const { data: settings } = useSettings();
  // The hooks inside this literal run unconditionally and in the same order on each render, as
  // React requires, so none of them may move behind a condition.
  return {
    "configure-llm": useHasLlm(),
    "configure-subscription-agent": isLoading
      ? null
      : secrets.some(({ name }) => isAcpSubscriptionCredential(name)),
    "connect-mcp": Object.keys(settings?.mcp_config ?? {}).length > 0,
    "start-conversation": useHasConversation(),
    "schedule-task": useHasAutomation(),
    "customize-agent": useHasVisitedCustomize(),
    "join-slack": useSyncExternalStore(slackInviteOpened.subscribe, slackInviteOpened.read),
  };
}
