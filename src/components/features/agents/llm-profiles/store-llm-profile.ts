import type { QueryClient } from "@tanstack/react-query";
import type { LlmConfig } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { activateLlmProfile } from "#/hooks/llm-profiles/activate-llm-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { stableJsonStringify } from "#/utils/settings-schema/field-values.ts";

/** What the backend has of an editor's profile: where the next try goes on. */
export type StoredLlmProfile = {
  /** Null until it has one. */
  name: string | null;
  /** Asked for last. The answer may have got lost after the backend had done it. */
  requestedName: string | null;
  /** Saved by this editor. */
  config: LlmConfig | null;
  /** The agents run on it, so they have to take over the change. */
  isActive: boolean;
};

type LlmProfileStep = {
  queryClient: QueryClient;
  environment: ActiveBackend;
  name: string;
  llm: LlmConfig;
  stored: StoredLlmProfile;
  /** Told after each step, so that a failure of the next one doesn't undo it. */
  onStored: (stored: StoredLlmProfile) => void;
};

export function isSaved({ stored, llm }: Pick<LlmProfileStep, "stored" | "llm">): boolean {
  return stableJsonStringify(stored.config) === stableJsonStringify(llm);
}

/** Renames, saves and activates the profile, as far as that is still to be done. */
export async function storeLlmProfile(step: LlmProfileStep): Promise<void> {
  const { queryClient, environment, name, llm } = step;
  const profiles = connect(environment, ProfilesService);
  let stored = step.stored;
  const advance = (changes: Partial<StoredLlmProfile>) => {
    stored = { ...stored, ...changes };
    step.onStored(stored);
  };

  const list = await profiles.listProfiles();
  const isListed = (wanted: string | null) =>
    list.profiles.some((profile) => profile.name === wanted);
  if (!isListed(stored.name) && isListed(stored.requestedName)) {
    advance({ name: stored.requestedName });
  }
  // A save would replace the other profile, with its key.
  if (name !== stored.name && isListed(name)) {
    throw new Error(i18n.t(I18nKey.SETTINGS$LLM_PROFILE_NAME_TAKEN));
  }
  // An agent server gets an active profile by itself, a cloud doesn't.
  const lacksActive =
    !offers(environment.backend, "profilesOnly") && !isListed(list.active_profile);
  if (lacksActive || list.active_profile === (stored.name ?? name)) advance({ isActive: true });

  if (name !== stored.name) advance({ requestedName: name });
  if (stored.name !== null && name !== stored.name) {
    await profiles.renameProfile(stored.name, name);
    advance({ name });
  }
  if (!isSaved({ stored, llm })) {
    await profiles.saveProfile(name, { llm, include_secrets: true });
    advance({ name, config: llm });
  }
  if (stored.isActive) {
    await activateLlmProfile(queryClient, name, environment);
    advance({ isActive: false });
  }
}
