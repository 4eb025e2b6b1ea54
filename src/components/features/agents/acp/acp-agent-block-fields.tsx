/*
 * Draws the form part for an external agent: the preset, the command line, the credentials of a
 * known preset and the model fields. All values and actions come from the block that the parent
 * passes in, so nothing is stored here. Choosing a preset and editing the command both go back
 * into that block, which supplies the preset, command and models for the next render.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatAcpCommandLine } from "#/utils/acp/command-line.ts";
import { ACP_CUSTOM_PROVIDER_KEY } from "#/utils/acp/providers.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AcpModelFields } from "./acp-model-fields.tsx";
import { AgentAcpCredentialsSection } from "./agent-acp-credentials-section.tsx";
import type { AcpAgentBlock } from "./use-acp-agent-block.ts";

/**
 * Shown as the placeholder only when there are no providers to take a real command from.
 */
const EXAMPLE_COMMAND = "npx -y <package-name>";

type AcpAgentBlockFieldsProps = { block: AcpAgentBlock; isDisabled: boolean };

/**
 * Each keystroke goes to editCommand, while finishCommand waits until the field is left. Keeping
 * the two apart means that a half-written command isn't taken for a finished one.
 */
function CommandField({ block, isDisabled }: AcpAgentBlockFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Links the hint to the textarea for screen readers, with an id that stays unique if the form is
  // on the page twice.
  const hintId = useId();
  // Undefined for an empty list, which the placeholder below allows for.
  const [first] = block.providers;
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <label className="flex min-w-0 flex-col gap-2.5">
        <span className="text-sm">{t(I18nKey.SETTINGS$AGENT_COMMAND)}</span>
        <textarea
          data-testid="agent-acp-command"
          rows={2}
          spellCheck={false}
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect="off"
          aria-describedby={hintId}
          disabled={isDisabled}
          placeholder={first ? formatAcpCommandLine(first.default_command) : EXAMPLE_COMMAND}
          value={block.commandText}
          onChange={(event) => block.editCommand(event.target.value)}
          onBlur={({ currentTarget }) => {
            // It keeps the focus when the user only looks something up in another window.
            if (document.activeElement !== currentTarget) block.finishCommand();
          }}
          className={cn(formControlMultilineFieldClassName, "min-h-16 resize-y font-mono")}
        />
      </label>
      <p id={hintId} className="text-muted text-xs">
        {t(I18nKey.SETTINGS$AGENT_COMMAND_HINT)}
      </p>
    </div>
  );
}

/** The part of the agent form that is about an external agent. */
export function AcpAgentBlockFields({ block, isDisabled }: AcpAgentBlockFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without a preset the credentials section is left out, as it needs a provider key.
  const { providers, preset } = block;
  return (
    <>
      <SettingsDropdownInput
        testId="agent-acp-preset"
        label={t(I18nKey.SETTINGS$AGENT_PRESET)}
        isClearable={false}
        isDisabled={isDisabled}
        items={[
          ...providers.map(({ key, display_name }) => ({ key, label: display_name })),
          { key: ACP_CUSTOM_PROVIDER_KEY, label: t(I18nKey.SETTINGS$AGENT_PRESET_CUSTOM) },
        ]}
        selectedKey={block.fields.selectedPreset}
        onSelectionChange={(key) => {
          // The custom key matches no provider, so find gives undefined and selectPreset gets
          // null, which stands for a command of the user's own. An empty selection is ignored.
          if (key) block.selectPreset(providers.find((provider) => provider.key === key) ?? null);
        }}
      />
      <CommandField block={block} isDisabled={isDisabled} />
      {preset && (
        <AgentAcpCredentialsSection
          form={block.credentials}
          providerKey={preset.key}
          loginRejected={block.discovery.needsSignIn}
        />
      )}
      <AcpModelFields block={block} isDisabled={isDisabled} />
    </>
  );
}
