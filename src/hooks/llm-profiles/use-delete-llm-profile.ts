import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { updateDefaultAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { llmProfileRefReplaced } from "#/utils/profiles/agent-profile-changes.ts";
import { refreshAfterLlmProfileChange } from "./refresh-after-llm-profile-change.ts";

/** An agent server deletes no profile that its agent profile "default" runs on. */
async function releaseFromDefaultAgent(
  queryClient: QueryClient,
  name: string,
  environment: ActiveBackend,
): Promise<void> {
  const list = await connect(environment, ProfilesService)
    .listProfiles()
    .catch(() => null);
  const others = list?.profiles.filter((profile) => profile.name !== name) ?? [];
  const replacement = others.find(({ api_key_set }) => api_key_set) ?? others[0];
  if (!replacement) return;
  const change = llmProfileRefReplaced(name, replacement.name);
  await updateDefaultAgentProfile(queryClient, change, { environment, throwOnError: true });
}

async function forgetAsTitleProfile(name: string, environment: ActiveBackend): Promise<void> {
  const settings = connect(environment, SettingsService);
  const { title_llm_profile } = await settings.readSettings();
  if (title_llm_profile === name) await settings.saveSettings({ title_llm_profile: null });
}

/**
 * Takes an LLM profile's name. It means the profile of the backend that was active when the user was
 * asked. A second try does only what the first one has left: by then, another profile may have the
 * name.
 */
export function useDeleteLlmProfile(options: {
  /** Told as soon as the profile is gone, also when a later step fails. */
  onDeleted: (name: string) => void;
}) {
  const queryClient = useQueryClient();
  const [environment] = useState(getActiveBackend);
  const [deletedName, setDeletedName] = useState<string | null>(null);
  return useMutation({
    async mutationFn(name: string) {
      const followsProfiles = offers(environment.backend, "profilesOnly");
      if (name !== deletedName) {
        if (followsProfiles) await releaseFromDefaultAgent(queryClient, name, environment);
        await connect(environment, ProfilesService).deleteProfile(name);
        setDeletedName(name);
        options.onDeleted(name);
      }
      if (followsProfiles) await forgetAsTitleProfile(name, environment);
    },
    onSuccess: () => refreshAfterLlmProfileChange(queryClient),
    onError: () => void refreshAfterLlmProfileChange(queryClient),
    meta: { disableToast: true },
  });
}
