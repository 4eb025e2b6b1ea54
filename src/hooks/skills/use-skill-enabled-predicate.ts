/*
 * Builds a test for skill names from an agent profile or from the settings. The profile id is
 * looked up in the list of profiles to get a name, and the name loads the profile itself. Once a
 * profile of the kind "velquin" is there, its choice replaces that of the settings. Until then,
 * and when the profile is not found or can't be read, the settings decide.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { AGENT_PROFILES_QUERY_KEYS, CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import {
  buildSkillEnablementFilter,
  CATALOG_SKILL_NAMES,
  profileSkillEnablement,
} from "#/utils/extensions/skill-enablement.ts";

/** Tells by its name whether a skill reaches the agent: by its profile, or else by the settings. */
export function useSkillEnabledPredicate(
  profileId: string | null | undefined,
): (name: string) => boolean {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  // Clouds keep no choice with their profiles.
  const hasChoice = offers(backend, "profilesOnly");
  const { data: list } = useAgentProfiles({ enabled: hasChoice && Boolean(profileId) });
  // Profiles may lack an id. Without the first check, such a profile would match a caller that
  // passes no id, as undefined equals undefined.
  const name = hasChoice
    ? list?.profiles.find(({ id }) => id && id === profileId)?.name
    : undefined;
  const { data: answer } = useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: AGENT_PROFILES_QUERY_KEYS.detail(backend.id, orgId, name ?? ""),
    queryFn: name ? () => connect(active, AgentProfilesService).getProfile(name) : skipToken,
    retry: false,
    meta: { disableToast: true },
  });
  const { data: settings } = useSettings();
  const profile = answer?.profile;
  // Depends on the two lists rather than on the whole settings, so a change of language, for
  // example, leaves the function the same for those who memoize on it.
  return useMemo(
    () =>
      buildSkillEnablementFilter(
        profile?.agent_kind === "velquin"
          ? profileSkillEnablement(profile)
          : {
              enabledSkills: hasChoice ? settings?.enabled_skills : CATALOG_SKILL_NAMES,
              disabledSkills: settings?.disabled_skills,
            },
      ),
    [profile, hasChoice, settings?.enabled_skills, settings?.disabled_skills],
  );
}
