/*
 * Brings together the backend's LLM profiles, those of the conversation, its record and the local
 * model store, to say which profiles can be chosen and which is current. A choice in a
 * conversation is switched there; on the home page it goes to the store, to the active agent
 * profile or to a switch without a conversation, depending on the user's rights and the agent. Two
 * effects put right what is remembered of a conversation when it no longer fits the record.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME } from "#/api/agent-profiles/agent-profiles-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { mergeStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { markLlmProfileChosenBeforeStart } from "#/components/blocks/composer/before-start-llm-profile.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { updateAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useHomeAgentProfile } from "#/hooks/agent-profiles/use-home-agent-profile.ts";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationModels } from "#/hooks/llm-profiles/use-conversation-models.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import {
  SWITCH_LLM_PROFILE_MUTATION_KEY,
  useSwitchLlmProfileAction,
} from "#/hooks/llm-profiles/use-switch-llm-profile.ts";
import { useProjectProfilesReserved } from "#/hooks/projects/use-project-profiles-reserved.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { isPendingIn, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";
import {
  type ConversationModel,
  findByModel,
  findCurrentProfileName,
  getConversationProfiles,
  getHomeProfiles,
  isOutdated,
} from "./llm-profile-choice.ts";

/** Projects keep it for themselves. */
const RESOLUTION_JUDGE = "resolution_judge";

/**
 * Stands in until either list has loaded, so that the code below needs no test for a missing
 * source.
 */
const NO_PROFILES = { profiles: [], active_profile: null };

/** The model of the open conversation, or of the next one. */
export function useLlmProfilePicker() {
  const queryClient = useQueryClient();
  const { backend, orgId } = useActiveBackend();
  const routeId = useOptionalConversationId().conversationId;
  const isStarting = routeId !== null && isStartId(routeId);
  // During a launch the lists and names are those of the home page, since there is no record to
  // ask for yet; `selectProfile` looks at `isStarting` itself and refuses.
  const conversationId = isStarting ? null : routeId;

  const recordQuery = useConversationRecord();
  // Only a record with the id of the route counts, so that the model of one conversation isn't
  // shown for another.
  const record = recordQuery.data?.id === conversationId ? recordQuery.data : null;
  const runtime = record
    ? { conversationUrl: record.conversation_url, sessionApiKey: record.session_api_key }
    : undefined;
  const ofBackend = useLlmProfiles();
  const ofConversation = useConversationModels(conversationId, runtime);
  // The conversation's own list goes first, as its profiles may differ from the backend's, which
  // fills in until that list is there.
  const source = ofConversation.profiles.data ?? ofBackend.data ?? NO_PROFILES;

  const hasAgentProfiles = useAgentProfilesAvailable();
  const agents = useAgentProfiles({ enabled: hasAgentProfiles }).data;
  const homeAgent = useHomeAgentProfile();
  const findAgentLlm = (id: string | null | undefined) => {
    // An agent of another kind gives null, and so does an unknown id, so callers can read
    // `llm_profile_ref` from whatever they get.
    const agent = hasAgentProfiles && id && agents?.profiles.find((profile) => profile.id === id);
    return agent && agent.agent_kind === "velquin" ? agent : null;
  };
  const activeAgent = findAgentLlm(agents?.active_agent_profile_id);

  const { switchAndLog, isPending: isSwitching } = useSwitchLlmProfileAction();
  const changeAgent = useMutation({
    mutationKey: SWITCH_LLM_PROFILE_MUTATION_KEY,
    mutationFn: ({ agentName, profileName }: { agentName: string; profileName: string }) =>
      updateAgentProfile(queryClient, agentName, llmProfileMirrored(profileName)),
  });
  const canManage = useCanManageOrgProfiles();
  const homeProfile = useModelStore((store) => store.homeLlmProfile);
  const chosen = useModelStore(
    (store) => getOwn(store.activeProfileByConversation, conversationId) ?? null,
  );

  const model = record?.llm_model ?? null;
  // It begins with what the home page has shown, so that nobody has to wait for its record.
  const isBeginning = usePendingMessageStore(({ pendingMessages }) =>
    pendingMessages.some(isPendingIn(conversationId)),
  );
  // A refetch makes the record unsettled again: the cached model may be the one from before a
  // switch, and nothing may be corrected on its word.
  const isRecordSettled = record !== null && !recordQuery.isFetching;
  const conversation: ConversationModel = {
    chosen,
    model,
    activeProfile: record?.active_profile ?? null,
    isRecordSettled,
    launchedProfile: offers(backend, "sandboxes")
      ? (findAgentLlm(record?.launched_agent_profile?.agent_profile_id)?.llm_profile_ref ?? null)
      : null,
    router: ofConversation.router.data ?? null,
    isRouterSettled: ofConversation.router.isSuccess && !ofConversation.router.isFetching,
  };
  const hasJudge = useProjectProfilesReserved();
  // The judge is taken out only of what is offered. `source.profiles` still has it, so that a
  // conversation which runs on its model can be matched further down.
  const profiles = (
    conversationId
      ? getConversationProfiles(source, conversation)
      : getHomeProfiles(source, homeAgent.profile)
  ).filter(({ name }) => !(hasJudge && name === RESOLUTION_JUDGE));
  const isShown = (name: string | null | undefined) =>
    profiles.some((profile) => profile.name === name);

  // The home choice goes first, then the active agent's profile, then the active profile of the
  // source. The first two are skipped if they aren't in the list, for example after a profile has
  // been deleted.
  function findDefaultName(): string | null {
    if (!conversationId && isShown(homeProfile)) return homeProfile;
    const ofAgent = activeAgent?.llm_profile_ref;
    return (isShown(ofAgent) ? ofAgent : source.active_profile) ?? null;
  }
  const running = conversationId
    ? findCurrentProfileName(profiles, conversation, isSwitching)
    : null;
  // A known model that fits no profile gives null instead of the default, which would name the
  // wrong one. With model "x" and no match, the name is null and `currentProfileModel` is "x".
  const currentProfileName = running ?? (model ? null : findDefaultName());
  const modelOf = (name: string | null) => profiles.find((profile) => profile.name === name)?.model;

  // What the page remembers of the conversation may name a profile that has got another model since.
  const settledModel = isRecordSettled ? model : null;
  const modelOfActive = source.profiles.find(
    ({ name }) => name === conversation.activeProfile,
  )?.model;
  // If the active profile "fast" now has model "b" while the settled record says "a", "fast" is
  // outdated. `activeNow` is then the profile found for "a", or null if there is none. An unknown
  // model on either side proves nothing and leaves things alone.
  const isActiveOutdated = Boolean(settledModel && modelOfActive) && modelOfActive !== settledModel;
  const activeNow =
    (findByModel(profiles, settledModel) ?? findByModel(source.profiles, settledModel))?.name ??
    null;
  // The dependencies are plain values, so the metadata is written when the verdict or the name
  // changes and not on each render.
  useEffect(() => {
    if (!conversationId || !isActiveOutdated) return;
    mergeStoredConversationMetadata(conversationId, {
      active_profile: activeNow,
      stamped_at: new Date().toISOString(),
    });
  }, [conversationId, isActiveOutdated, activeNow]);
  // Not judged during a switch, when the record can still hold the former model and would make the
  // new choice look outdated.
  const isChosenOutdated =
    !isSwitching && chosen !== null && isOutdated(chosen, profiles, conversation);
  useEffect(() => {
    if (conversationId && isChosenOutdated) {
      useModelStore.getState().clearActiveProfile(conversationId);
    }
  }, [conversationId, isChosenOutdated]);

  function selectForNextConversation(name: string): void {
    markLlmProfileChosenBeforeStart(backend.id, orgId);
    const { setHomeLlmProfile } = useModelStore.getState();
    // Without the right to manage profiles the choice stays in the local store, and neither the
    // agent profile nor the active LLM profile is touched.
    if (!canManage) {
      setHomeLlmProfile(name);
      return;
    }
    // `findDefaultName` prefers the home choice, so one left over from before would hide the
    // change made below.
    setHomeLlmProfile(null);
    // The agent "default" of an agent server follows the active LLM profile.
    const followsActive =
      offers(backend, "profilesOnly") &&
      activeAgent?.name === WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
    // The agent profile is changed only if it refers to a listed profile of its own. Otherwise,
    // with no such agent or with one that follows the active profile, the switch is made without a
    // conversation.
    if (activeAgent && isShown(activeAgent.llm_profile_ref) && !followsActive) {
      changeAgent.mutate({ agentName: activeAgent.name, profileName: name });
    } else switchAndLog(null, name);
  }

  // On the home page the current profile is simply ignored. In a conversation that takes a
  // matching model as well: if "fast" is shown with model "b" while the record says "a", choosing
  // "fast" still switches.
  function selectProfile(name: string): void {
    if (isStarting) return;
    if (!conversationId) {
      if (name !== currentProfileName) selectForNextConversation(name);
      return;
    }
    // The one that is shown may not be the one that runs.
    if (name === currentProfileName && model && modelOf(name) === model) return;
    switchAndLog(conversationId, name, runtime);
  }

  // In a conversation a pending message lifts the wait for the record, and a loaded backend list
  // the wait for the conversation's own profiles and router. The home page waits for both the
  // backend's profiles and the home agent.
  return {
    profiles,
    currentProfileName,
    currentProfileModel: modelOf(currentProfileName) ?? model,
    isLoading: conversationId
      ? (recordQuery.isLoading && !isBeginning) ||
        (!ofBackend.data && (ofConversation.profiles.isLoading || ofConversation.router.isLoading))
      : ofBackend.isLoading || homeAgent.isLoading,
    isSwitching,
    canSwitchProfile: !isStarting,
    selectProfile,
  };
}

export type LlmProfilePickerState = ReturnType<typeof useLlmProfilePicker>;
