/*
 * Edits how an agent's system prompt is made up: the standard one, the standard one with an
 * addition, or a custom text. The parent holds mode and text as one value, and each change hands
 * both back. A text area appears for the two modes that need a text, with a warning while it is
 * blank.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { AgentSettingsState } from "../agent-settings-state.ts";
import { ModeDropdown } from "./mode-dropdown.tsx";
import { SectionHint, SectionWarning } from "./section-notes.tsx";

/**
 * Limits what the user can type or paste; a longer text set from the value is not cut by the
 * browser.
 */
const MAX_LENGTH = 65_536;

/**
 * Has to cover every mode, since the hint is looked up by the current one.
 */
const HINTS = {
  standard: I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_STANDARD_HINT,
  append: I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_APPEND_HINT,
  custom: I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_CUSTOM_HINT,
};

type SystemPrompt = AgentSettingsState["systemPrompt"];

/**
 * The text is passed along when the mode changes, so going to standard and back to custom brings
 * it back.
 */
export function SystemPromptField({
  value: { mode, text },
  onChange,
  isDisabled,
}: {
  value: SystemPrompt;
  onChange: (value: SystemPrompt) => void;
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the text area to the hint below it for screen readers, and differs for each instance on
  // the page.
  const hintId = useId();
  const label = t(I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT);
  // Spaces and line breaks alone count as blank. The form's isValid makes the same test, and the
  // two have to agree, or the warning would not match what can be saved.
  const isBlank = text.trim() === "";
  return (
    <div className="flex flex-col gap-2.5">
      <ModeDropdown
        testId="agent-system-prompt-mode"
        label={label}
        modes={{
          standard: t(I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_STANDARD),
          append: t(I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_APPEND),
          custom: t(I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_CUSTOM),
        }}
        selected={mode}
        onSelect={(newMode) => onChange({ mode: newMode, text })}
        isDisabled={isDisabled}
      />
      {mode !== "standard" && (
        <>
          <textarea
            data-testid="agent-system-prompt"
            aria-label={label}
            aria-describedby={hintId}
            aria-invalid={isBlank}
            rows={6}
            maxLength={MAX_LENGTH}
            value={text}
            disabled={isDisabled}
            placeholder={t(
              mode === "custom"
                ? I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_PLACEHOLDER
                : I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_APPEND_PLACEHOLDER,
            )}
            onChange={(event) => onChange({ mode, text: event.target.value })}
            className={cn(formControlMultilineFieldClassName, "resize-y font-mono")}
          />
          {isBlank && (
            <SectionWarning testId="agent-system-prompt-required">
              {t(I18nKey.SETTINGS$AGENT_PROFILE_SYSTEM_PROMPT_REQUIRED)}
            </SectionWarning>
          )}
        </>
      )}
      <SectionHint id={hintId}>{t(HINTS[mode])}</SectionHint>
    </div>
  );
}
