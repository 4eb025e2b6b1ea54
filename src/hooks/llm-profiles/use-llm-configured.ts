import { skipToken, useQuery, useQueryClient } from "@tanstack/react-query";
import type { LlmConfig, LlmProfileList } from "@velquin/agent-server-client";
import { WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME } from "#/api/agent-profiles/agent-profiles-service.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { isVelquinProviderModel } from "#/utils/profiles/is-velquin-provider-model.ts";
import { isSubscriptionLlmConfig } from "#/utils/profiles/llm-auth-type.ts";
import { isProviderDefaultBaseUrl } from "#/utils/profiles/provider-base-url.ts";
import { CONFIG_CACHE_OPTIONS, LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useActiveAgentProfile } from "#/hooks/agent-profiles/use-active-agent-profile.ts";
import { configOptions } from "#/hooks/settings/use-config.ts";
import { useLlmProfiles } from "./use-llm-profiles.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";

const findByName = (list: LlmProfileList | undefined, name: string | null | undefined) =>
  list?.profiles.find((profile) => profile.name === name);

/** A model at the user's own address may ask for no key, and a cloud has those of the product's models. */
const needsNoKey = ({ model, base_url }: LlmConfig, { kind }: Backend): boolean =>
  (Boolean(base_url) && !isProviderDefaultBaseUrl(model ?? "", base_url ?? "")) ||
  (kind === "cloud" && isVelquinProviderModel(model));

/** A key may also come from a subscription, of which only the whole profile tells. */
function useIsSubscriptionProfile(name: string | null) {
  const active = useActiveBackend();
  const detail = useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: [...LLM_PROFILES_QUERY_KEYS.all, active.backend.id, active.orgId, "detail", name],
    queryFn: name === null ? skipToken : () => connect(active, ProfilesService).getProfile(name),
    meta: { disableToast: true },
  });
  return {
    isSubscription: isSubscriptionLlmConfig(detail.data?.config),
    isLoading: name !== null && !detail.data,
  };
}

/** Whether a new conversation would have a language model. Loading until that is certain. */
export function useLlmConfigured(): { isConfigured: boolean; isLoading: boolean } {
  const { backend } = useActiveBackend();
  const usesProfilesOnly = offers(backend, "profilesOnly");
  const settings = useSettings();
  // The page shows nothing before this is there. A second observer would replace its retry rules.
  const config = useQueryClient().getQueryData(configOptions.queryKey);
  const profiles = useLlmProfiles();
  const agent = useActiveAgentProfile();

  const ofAgent = findByName(profiles.data, agent.activeProfile?.llm_profile_ref);
  const active = findByName(profiles.data, profiles.data?.active_profile);
  // The profile "default" of an agent server follows the active LLM profile.
  const followsActive =
    usesProfilesOnly && agent.activeProfile?.name === WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
  const used = followsActive ? (active ?? ofAgent) : (ofAgent ?? active);
  const isReady = used !== undefined && (used.api_key_set || needsNoKey(used, backend));
  const subscription = useIsSubscriptionProfile(
    usesProfilesOnly && used && !isReady ? used.name : null,
  );
  const { llm_api_key_set = false, agent_settings } = settings.data ?? {};
  const isReadyInSettings = llm_api_key_set || needsNoKey(agent_settings?.llm ?? {}, backend);

  const isConfigured =
    agent.agentKind === "acp" ||
    config?.feature_flags.hide_llm_settings === true ||
    isReady ||
    (usesProfilesOnly ? subscription.isSubscription : isReadyInSettings);
  const isUnsettled = [settings, profiles].some(
    ({ isLoading, isError, data }) => isLoading || (isError && !data),
  );
  return {
    isConfigured,
    isLoading:
      isUnsettled ||
      (!isConfigured && isSubstituteSettings(settings.data)) ||
      agent.isLoading ||
      agent.isError ||
      subscription.isLoading,
  };
}
