/*
 * Lets the user keep the server's standard tools or choose their own. The tool choice supplies
 * both lists and the current selection, and each change goes to the parent as a mode with names.
 * If the catalogue cannot be loaded, a message with a retry takes the place of the list.
 */
import { useTranslation } from "react-i18next";
import { ProfileScopeList } from "#/components/shared/inputs/profile-scope-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type AgentSettingsState, type ScopeMode, withName } from "../agent-settings-state.ts";
import type { ToolChoice } from "../use-tool-choice.ts";
import { ModeDropdown } from "./mode-dropdown.tsx";
import { LoadFailure, SectionHint } from "./section-notes.tsx";

export function ToolsField({
  mode,
  tools: { standard, selectable, selected, isLoaded, hasFailed, retry },
  onChange,
  isDisabled,
}: {
  mode: ScopeMode;
  tools: ToolChoice;
  onChange: (value: AgentSettingsState["tools"]) => void;
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isCustom = mode === "custom";
  // Standard mode lists the standard tools, all selected and locked. Custom mode lists what can be
  // chosen, with the user's selection.
  const items = isCustom ? selectable : standard;
  // The mode is locked until the catalogue has loaded. Before that, a profile without names has an
  // empty selection, and switching the mode would store it as the user's choice.
  return (
    <div className="flex flex-col gap-4">
      <ModeDropdown
        testId="agent-tools-mode"
        label={t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS)}
        modes={{
          standard: t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_STANDARD),
          custom: t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_CHOOSE),
        }}
        selected={mode}
        onSelect={(newMode) => onChange({ mode: newMode, names: selected })}
        isDisabled={isDisabled || !isLoaded}
      />
      {hasFailed ? (
        <LoadFailure
          testId="agent-tools-failure"
          message={`${t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_LOAD_FAILED)} ${t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_KEPT_ON_SAVE)}`}
          onRetry={retry}
        />
      ) : (
        <ProfileScopeList
          testId="agent-tools"
          items={items}
          selected={isCustom ? selected : items.map(({ name }) => name)}
          isDisabled={isDisabled || !isCustom || !isLoaded}
          onToggle={(name, isOn) => onChange({ mode, names: withName(selected, name, isOn) })}
        />
      )}
      <SectionHint>
        {t(
          isCustom
            ? I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_CHOOSE_HINT
            : I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_STANDARD_HINT,
        )}
      </SectionHint>
    </div>
  );
}
