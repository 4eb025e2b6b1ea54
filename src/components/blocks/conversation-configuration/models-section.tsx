/*
 * Offers a conversation further models: profiles that are stored already, or a new one from a
 * form. Two queries read the conversation's routes and its profiles, and a hook reads the user's
 * own profiles. From the routes, the current model and what was added here follows what is already
 * present; from the two profile lists follows what is offered. Choosing one adds a route; creating
 * one saves the profile first and then adds the route if it is needed. Both run inside add, which
 * sets the pending state.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import type { LlmConfig } from "@velquin/agent-server-client";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { LlmSettingsInputsSkeleton } from "#/components/blocks/settings-form/llm-settings-inputs-skeleton.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { refreshAfterLlmProfileChange } from "#/hooks/llm-profiles/refresh-after-llm-profile-change.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { CONVERSATION_CONFIGURATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  isAlreadyAdded,
  mergeOfferedLlmProfiles,
  toConversationModels,
} from "#/utils/profiles/offered-llm-profiles.ts";
import { cn } from "#/utils/cn.ts";
import { FocusedView } from "./focused-view.tsx";
import type { Additions } from "./use-additions.ts";

/** Its fields are those of the settings, which the list can do without. */
const NewLlmProfileForm = createLaterComponent(
  async () => (await import("./new-llm-profile-form.tsx")).NewLlmProfileForm,
);

/** An opening of the dialog reads anew, and does without what it can't read. */
const READ_OPTIONS = {
  staleTime: 0,
  retry: false,
  refetchOnWindowFocus: false,
  meta: { disableToast: true },
};

/**
 * The least that is needed to route to a profile and to recognise it later as added.
 */
type NamedModel = { name: string; model: string };

export function ModelsSection({ additions }: { additions: Additions }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const {
    conversationId,
    service,
    record,
    runtime,
    isPending,
    add,
    isFormOpen,
    openForm,
    closeForm,
  } = additions;
  const queryClient = useQueryClient();
  const { backend } = useActiveBackend();
  // Part of both query keys, so an answer for another backend, connection or conversation is never
  // taken from the cache for this one.
  const scope = [
    backend.id,
    backend.connectionRevision ?? 0,
    conversationId,
    runtime.conversationUrl,
  ] as const;
  // Kept in a constant because saving a profile has to invalidate the very key that the query
  // uses.
  const profilesKey = CONVERSATION_CONFIGURATION_QUERY_KEYS.llmProfiles(...scope);
  const { data: router } = useQuery({
    ...READ_OPTIONS,
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.modelRouter(...scope),
    queryFn: () => service.getModelRouter(conversationId, runtime),
  });
  const { data: ofConversation } = useQuery({
    ...READ_OPTIONS,
    queryKey: profilesKey,
    queryFn: () => service.listConversationLlmProfiles(conversationId, runtime),
  });
  // Undefined until read, or if that fails; the lists below then do with what there is.
  const { data: own, refetch: readOwnAgain } = useLlmProfiles();
  // Read together with those of the conversation, or one that has just been saved elsewhere seems to be
  // the conversation's alone.
  useEffect(() => void readOwnAgain(), [readOwnAgain]);
  // Marks a profile as added before the router has been read again, or when that read fails.
  const [added, setAdded] = useState<readonly NamedModel[]>([]);
  // The profile saved from the form that is open now, kept for a second try after its route has
  // failed.
  const [savedName, setSavedName] = useState<string>();

  // The record comes first; the metadata stored for this conversation is asked only when the
  // record names no profile.
  const currentName =
    record?.active_profile ?? getStoredConversationMetadata(conversationId)?.active_profile;
  // The current model counts as present without any route. It is given by profile name if there is
  // one, and otherwise by its model.
  const present = toConversationModels([
    ...(router?.routes ?? []),
    ...added,
    currentName ? { name: currentName } : { model: record?.llm_model },
  ]);
  // The order is what mergeOfferedLlmProfiles expects: the user's own first, then the
  // conversation's. As a tuple it can be spread into the two arguments.
  const stored = [own?.profiles ?? [], ofConversation?.profiles ?? []] as const;

  // Throws when the request fails, before anything is recorded, so add can tell that it didn't
  // work.
  async function addRoute(profile: NamedModel) {
    await service.addModelRouterRoute(conversationId, profile.name, runtime);
    setAdded((earlier) => [...earlier, profile]);
    // Not awaited, so the add is over without waiting for the new read.
    void queryClient.invalidateQueries({
      queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.modelRouterAll,
    });
  }

  // Saves, then routes, inside one add, as a route refers to the profile by its name. If saving
  // fails, no route is tried.
  async function create(name: string, llm: LlmConfig) {
    // An empty string stands in for a missing model, as the type asks for one.
    const profile = { name, model: llm.model ?? "" };
    const isAdded = await add(name, async () => {
      const request = { llm, include_secrets: true };
      await service.saveConversationLlmProfile(conversationId, name, request, runtime);
      // The route may still fail, and a second try must not take the name for another one's.
      setSavedName(name);
      // Makes the saved profile show up in the lists. That would also make its name count as taken
      // in the form, which is why it was noted first.
      void queryClient.invalidateQueries({ queryKey: profilesKey });
      void refreshAfterLlmProfileChange(queryClient);
      // A profile that is present already needs no second route, so it is only noted here.
      if (isAlreadyAdded(present, profile)) setAdded((earlier) => [...earlier, profile]);
      else await addRoute(profile);
    });
    // Stays open after a failure. Say fast was saved but its route refused: the name is left out
    // of the taken ones below, so pressing the button again saves it once more and retries the
    // route.
    if (isAdded) closeForm();
  }

  // Only after the hooks, which must run whichever view is shown.
  if (isFormOpen) {
    return (
      <FocusedView key="form">
        <NewLlmProfileForm
          takenNames={stored.flat().flatMap(({ name }) => (name === savedName ? [] : [name]))}
          isPending={isPending}
          onSubmit={create}
          onCancel={closeForm}
          fallback={<LlmSettingsInputsSkeleton />}
        />
      </FocusedView>
    );
  }
  return (
    <FocusedView key="list">
      <section className="flex flex-col gap-3">
        <h3 className="text-sm font-semibold">
          {t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_ADD_AVAILABLE_LLM_PROFILE)}
        </h3>
        {mergeOfferedLlmProfiles(...stored).map((profile) => {
          // Added ones stay in the list but disabled, so the user sees that the conversation has
          // them.
          const isAdded = isAlreadyAdded(present, profile);
          // False when not added, and then filtered out of the label together with an empty model,
          // so no stray separator is left.
          const suffix = isAdded && t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_ALREADY_ADDED);
          // The key pairs the name with whether the profile is the conversation's alone, so two
          // entries with one name stay apart.
          return (
            <BrandButton
              key={JSON.stringify([profile.name, profile.isConversationOnly])}
              type="button"
              variant="secondary"
              isDisabled={isPending || isAdded}
              onClick={() => void add(profile.name, () => addRoute(profile))}
              className={cn(
                "h-auto w-full justify-start py-2 text-start wrap-anywhere",
                // Still to be read: it tells what the conversation has.
                isAdded && "text-muted disabled:opacity-100",
              )}
            >
              {[profile.name, profile.model, suffix].filter(Boolean).join(" · ")}
            </BrandButton>
          );
        })}
      </section>
      <BrandButton
        type="button"
        variant="primary"
        isDisabled={isPending}
        onClick={() => {
          // Forgets the profile of an earlier form; its name must count as taken again for a new
          // one.
          setSavedName(undefined);
          openForm();
        }}
      >
        {t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}
      </BrandButton>
    </FocusedView>
  );
}
