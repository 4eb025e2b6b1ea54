/*
 * Shows two settings fields for an agent profile: its name and the model it implies. Both come
 * from looking up the id in the list of profiles, with the list of model profiles as a second
 * source for the model.
 */
import { CircleUserRound, Sparkles } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ConfigField } from "#/components/blocks/automations/settings-section-card.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** The agent that does the work, and the model that it brings along. */
export function AgentProfileFields({ id }: { id: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: agents, isLoading } = useAgentProfiles();
  const { data: models } = useLlmProfiles();
  // Undefined while the list loads and also when no profile has this id; isLoading tells the two
  // apart for the name below.
  const profile = agents?.profiles.find((candidate) => candidate.id === id);
  // An ACP agent gets a generic label, whatever its reference says. For others, an empty reference
  // falls through like a missing one: with no reference and "fast" as the active profile, "fast"
  // is shown.
  const model =
    profile?.agent_kind === "acp"
      ? t(I18nKey.CONVERSATION$ACP_AGENT_GENERIC)
      : profile?.llm_profile_ref || models?.active_profile || t(I18nKey.COMMON$ACTIVE_PROFILE);
  return (
    <>
      <ConfigField icon={CircleUserRound} label={t(I18nKey.CHAT$AGENT_PROFILE_PLACEHOLDER)}>
        {profile?.name ??
          (isLoading ? "…" : t(I18nKey.AUTOMATIONS$UNAVAILABLE_AGENT_PROFILE, { id }))}
      </ConfigField>
      <ConfigField icon={Sparkles} label={t(I18nKey.AUTOMATIONS$DETAIL$MODEL)}>
        {model}
        <span className="text-muted block text-xs">
          {t(I18nKey.AUTOMATIONS$DETAIL$FROM_AGENT_PROFILE)}
        </span>
      </ConfigField>
    </>
  );
}
