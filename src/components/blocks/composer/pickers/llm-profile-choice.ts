import type {
  AgentProfile,
  LlmProfileList,
  LlmProfileSummary,
  ModelRouter,
} from "@velquin/agent-server-client";

/** What is known of the model that a conversation runs, from several places that lag behind each other. */
export type ConversationModel = {
  /** What the user has chosen since, as the page remembers. */
  chosen: string | null;
  /** Of the record. */
  model: string | null;
  activeProfile: string | null;
  /** Whether the record is being read again. */
  isRecordSettled: boolean;
  /** The LLM profile of the agent that it was started with. */
  launchedProfile: string | null;
  router: ModelRouter | null;
  isRouterSettled: boolean;
};

const findByName = (profiles: readonly LlmProfileSummary[], name: string | null | undefined) =>
  name ? profiles.find((profile) => profile.name === name) : undefined;

export const findByModel = (
  profiles: readonly LlmProfileSummary[],
  model: string | null | undefined,
) => (model ? profiles.find((profile) => profile.model === model) : undefined);

/** For one that runs although the list doesn't have it, or no longer. */
const toProfile = (name: string, model: string): LlmProfileSummary => ({
  name,
  model,
  base_url: null,
  api_key_set: true,
});

/** The profiles that the agent of the next conversation may use. */
export function getHomeProfiles(
  { profiles }: LlmProfileList,
  agent: AgentProfile | null | undefined,
): LlmProfileSummary[] {
  if (agent?.agent_kind !== "velquin" || agent.available_llm_profile_refs === "all") {
    return profiles;
  }
  const { available_llm_profile_refs: available, llm_profile_ref } = agent;
  return profiles.filter(({ name }) => name === llm_profile_ref || available.includes(name));
}

/** The one that runs, of a conversation that can't be switched. */
function findRunningProfile(
  { profiles, active_profile }: LlmProfileList,
  { activeProfile, launchedProfile, model }: ConversationModel,
): LlmProfileSummary | undefined {
  const name = activeProfile ?? launchedProfile;
  const named = findByName(profiles, name);
  if (!model) return named ?? findByName(profiles, active_profile);
  if (named?.model === model) return named;
  return findByModel(profiles, model) ?? toProfile(name ?? model, model);
}

/** The profiles that a conversation can switch between. */
export function getConversationProfiles(
  source: LlmProfileList,
  conversation: ConversationModel,
): LlmProfileSummary[] {
  const { router } = conversation;
  if (!router?.enabled) {
    const running = findRunningProfile(source, conversation);
    return running ? [running] : [];
  }
  const routes = new Map<string, LlmProfileSummary>();
  for (const route of router.routes) {
    const name = route.name.trim();
    if (!name || routes.has(name)) continue;
    const profile = findByName(source.profiles, name);
    routes.set(name, profile ?? toProfile(name, route.model?.trim() ?? ""));
  }
  return [...routes.values()];
}

const getRouteName = ({ router }: ConversationModel) =>
  (router?.selection.mode === "manual"
    ? router.selection.manual_route_name
    : router?.last_route_name) || null;

/** Whether the choice that the page remembers has been overtaken, for example by one of the agent's. */
export function isOutdated(
  chosen: string,
  shown: readonly LlmProfileSummary[],
  conversation: ConversationModel,
): boolean {
  const routeName = getRouteName(conversation);
  if (routeName) return conversation.isRouterSettled && routeName !== chosen;
  const profile = findByName(shown, chosen);
  const { model, isRecordSettled } = conversation;
  return isRecordSettled && Boolean(model && profile) && profile?.model !== model;
}

/** The profile that a conversation runs, from the newest source to the oldest. */
export function findCurrentProfileName(
  shown: readonly LlmProfileSummary[],
  conversation: ConversationModel,
  isSwitching: boolean,
): string | null {
  const { chosen, router, activeProfile, isRecordSettled, model } = conversation;
  if (chosen && (isSwitching || !isOutdated(chosen, shown, conversation))) return chosen;

  const routeName = getRouteName(conversation);
  const routeModel = router?.routes.find(({ name }) => name === routeName)?.model;
  const routed = findByName(shown, routeName) ?? findByModel(shown, routeModel);
  if (routed) return routed.name;

  const active = findByName(shown, activeProfile);
  if (active && (!isRecordSettled || !model || active.model === model)) return active.name;
  return findByModel(shown, model)?.name ?? null;
}
