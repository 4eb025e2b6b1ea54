import { skipToken, useQuery } from "@tanstack/react-query";
import type { LlmConfig } from "@velquin/agent-server-client";
import { useState } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { profileConfigToFormValues } from "#/utils/profiles/llm-profile-form.ts";
import type { FormValues } from "#/utils/settings-schema/field-values.ts";
import { loadOnboardingProfile } from "./load-onboarding-profile.ts";

export type OnboardingProfileSeed = {
  profileName: string | null;
  /** Whole: the form doesn't show all of it. */
  baseConfig: LlmConfig;
  initialValues: FormValues;
};

/**
 * What the form of the language model begins with on an agent server. Taken once, as soon as the
 * server answers: the form would not follow a later one.
 */
export function useOnboardingProfileSeed(isLocalBackend: boolean) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const isUsable = isLocalBackend && !isNoBackend(backend);
  const health = useBackendsHealth(isUsable ? [backend] : [])[backend.id];
  const { data: settings } = useSettings();
  const { data: schema, error: schemaError } = useAgentSettingsSchema(
    settings?.agent_settings_schema,
  );
  const [seed, setSeed] = useState<OnboardingProfileSeed | null>(null);
  const isReading = isUsable && health?.isConnected === true && !seed;

  const profile = useQuery({
    queryKey: [...LLM_PROFILES_QUERY_KEYS.all, "onboarding-seed", backend.id, orgId],
    queryFn: isReading ? () => loadOnboardingProfile(active) : skipToken,
    retry: 1,
    // It holds a key, if only as ciphertext.
    gcTime: 0,
    meta: { disableToast: true },
  });
  if (isReading && profile.data && (schema || schemaError)) {
    const { profileName, config } = profile.data;
    setSeed({
      profileName,
      baseConfig: config,
      initialValues: profileConfigToFormValues(schema, config),
    });
  }
  return {
    seed,
    isError: isReading && profile.isError && !profile.isFetching,
    retry: () => void profile.refetch(),
  };
}
