/*
 * Renders the card that tells what an automation executes. A prompt decides between the prompt
 * view and the script view, and the same test picks the caption of the card. Below follow the
 * model, either through an agent profile or directly, and the repositories and plugins if there
 * are some.
 */
import { GitBranch, Puzzle, Sparkles } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  ConfigField,
  SettingsSectionCard,
} from "#/components/blocks/automations/settings-section-card.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgTerminal } from "#/icons/terminal.tsx";
import type { Automation } from "#/types/automation.ts";
import { getRepositoryDisplayName } from "#/utils/automations/repository-sources.ts";
import { AgentProfileFields } from "./agent-profile-fields.tsx";
import { AutomationPromptView } from "./automation-prompt-view.tsx";
import { AutomationScriptView } from "./automation-script-view.tsx";

/**
 * Shared by the refs of repositories and the plugins, so that both look alike. Long names wrap
 * within the chip instead of widening the card.
 */
const chipClassName =
  "bg-surface-raised text-muted max-w-full rounded-full px-2 py-0.5 text-xs wrap-anywhere";

/** What the automation does, and with what. */
export function AutomationActionSection({ automation }: { automation: Automation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The defaults let the length checks below work when a list is undefined; they don't cover null.
  const { prompt, agent_profile_id, model, repositories = [], plugins = [] } = automation;
  // An empty prompt counts as none and leads to the script view. An agent profile takes precedence
  // over the automation's own model, which isn't shown then; an empty model falls back to the
  // label for the active profile. Repositories are keyed by index, because the same one may be
  // listed twice with different refs, whereas plugins are keyed by their text and so must be
  // distinct. The bdi elements keep names in another writing direction from reordering what stands
  // next to them.
  return (
    <SettingsSectionCard
      icon={SvgTerminal}
      title={t(I18nKey.AUTOMATIONS$SECTION$ACTION)}
      meta={t(prompt ? I18nKey.AUTOMATIONS$DETAIL$PROMPT : I18nKey.AUTOMATIONS$DETAIL$SCRIPT)}
      testId="automation-action"
    >
      {prompt ? (
        <AutomationPromptView prompt={prompt} />
      ) : (
        <AutomationScriptView automation={automation} />
      )}
      <div className="border-border-subtle grid gap-4 border-t pt-4 sm:grid-cols-2">
        {agent_profile_id ? (
          <AgentProfileFields id={agent_profile_id} />
        ) : (
          <ConfigField icon={Sparkles} label={t(I18nKey.AUTOMATIONS$DETAIL$MODEL)}>
            {model || t(I18nKey.COMMON$ACTIVE_PROFILE)}
          </ConfigField>
        )}
        {repositories.length > 0 && (
          <ConfigField icon={GitBranch} label={t(I18nKey.AUTOMATIONS$DETAIL$REPOSITORIES)}>
            <ul className="flex flex-col gap-1">
              {repositories.map((source, index) => (
                <li key={index} className="flex flex-wrap items-center gap-2">
                  <bdi>{getRepositoryDisplayName(source)}</bdi>
                  {source.ref && <bdi className={chipClassName}>{source.ref}</bdi>}
                </li>
              ))}
            </ul>
          </ConfigField>
        )}
        {plugins.length > 0 && (
          <ConfigField icon={Puzzle} label={t(I18nKey.AUTOMATIONS$DETAIL$PLUGINS)}>
            <ul className="flex flex-wrap gap-1">
              {plugins.map((plugin) => (
                <li key={plugin} className="max-w-full">
                  <bdi className={chipClassName}>{plugin}</bdi>
                </li>
              ))}
            </ul>
          </ConfigField>
        )}
      </div>
    </SettingsSectionCard>
  );
}
