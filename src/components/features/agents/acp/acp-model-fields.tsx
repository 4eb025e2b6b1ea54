/*
 * Draws the model and effort choices of an external agent, with a note on where the model list
 * comes from. The lists and the selected key are worked out in the block; the dropdowns translate
 * reserved keys to and from the fields, where an empty string means that the agent decides.
 * Changes go through the block's change function, and the next render decides from the result
 * whether the text field for a typed model is shown.
 */
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { resolveAcpEffortLabel, resolveAcpModelLabel } from "#/utils/acp/models.ts";
import { AGENT_DEFAULT_MODEL_KEY, CUSTOM_MODEL_KEY } from "./acp-model-choices.ts";
import type { AcpAgentBlock } from "./use-acp-agent-block.ts";

/**
 * Exists only inside the dropdown; the field holds an empty string instead, so this key must not
 * reach change.
 */
const AGENT_DEFAULT_EFFORT_KEY = "__agent_default_effort__";

type AcpModelFieldsProps = { block: AcpAgentBlock; isDisabled: boolean };

/** Where the models of the list come from, or how to get them. */
function useModelNote({ preset, discovery }: AcpAgentBlock): string | null {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without a preset there is no agent name to put into the texts, so no note is shown.
  if (!preset) return null;
  const agent = { agent: preset.display_name };
  // A running discovery comes first, so an earlier demand to sign in isn't shown while a new
  // attempt is under way.
  if (discovery.isDiscovering) return t(I18nKey.SETTINGS$AGENT_MODEL_DISCOVERING, agent);
  if (discovery.needsSignIn) return t(I18nKey.SETTINGS$AGENT_MODEL_DISCOVERY_NEEDS_AUTH, agent);
  switch (discovery.source) {
    case "remembered":
      return t(I18nKey.SETTINGS$AGENT_MODEL_LIST_REMEMBERED, agent);
    case "none":
      return t(I18nKey.SETTINGS$AGENT_MODEL_LIST_AFTER_FIRST_CONVERSATION, agent);
    default:
      return null;
  }
}

function ModelDropdown({ block, isDisabled }: AcpModelFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { modelChoices, discovery, change } = block;
  const { hasAgentDefault, models, selectedKey } = modelChoices;
  const { defaultModelId } = discovery;
  // Looks for the readable label of the default model; without one the plain agent default text is
  // used.
  const defaultModel = resolveAcpModelLabel(defaultModelId, models);
  const agentDefault = {
    key: AGENT_DEFAULT_MODEL_KEY,
    label: defaultModel
      ? t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT_IS, { model: defaultModel })
      : t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT),
  };
  // The default is named in one place only: in the agent default entry if there is one, otherwise
  // on the model itself.
  return (
    <SettingsDropdownInput
      testId="agent-acp-model"
      label={t(I18nKey.SETTINGS$AGENT_MODEL)}
      isClearable={false}
      isDisabled={isDisabled}
      items={[
        ...(hasAgentDefault ? [agentDefault] : []),
        ...models.map(({ id, label }) => ({
          key: id,
          label:
            id === defaultModelId && !hasAgentDefault
              ? t(I18nKey.SETTINGS$AGENT_MODEL_IS_AGENT_DEFAULT, { model: label })
              : label,
        })),
        { key: CUSTOM_MODEL_KEY, label: t(I18nKey.SETTINGS$AGENT_PRESET_CUSTOM) },
      ]}
      selectedKey={selectedKey}
      onSelectionChange={(key) => {
        const isModel = key !== AGENT_DEFAULT_MODEL_KEY && key !== CUSTOM_MODEL_KEY;
        // A null key is no choice and changes nothing.
        if (key === null) return;
        // Both reserved keys empty the model, and only the flag tells them apart. For example, the
        // custom key gives an empty model with the flag set, which opens an empty text field.
        change({ acpModel: isModel ? key : "", isCustomAcpModel: key === CUSTOM_MODEL_KEY });
      }}
    />
  );
}

function EffortDropdown({ block, isDisabled }: AcpModelFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { efforts, fields, modelChoices, discovery, change } = block;
  // The reported default effort is named only for the agent's default model, chosen either by the
  // reserved key or by its own id. If the default is swift and deep is selected, the entry just
  // says that the agent decides.
  const isDefaultModel = [AGENT_DEFAULT_MODEL_KEY, discovery.defaultModelId].includes(
    modelChoices.selectedKey,
  );
  const defaultEffort = isDefaultModel
    ? resolveAcpEffortLabel(discovery.defaultEffort, efforts)
    : null;
  // The fallback for the selected key uses || because an unset effort is an empty string, which ??
  // would let through as a key that no entry has.
  return (
    <SettingsDropdownInput
      testId="agent-acp-effort"
      label={t(I18nKey.SCHEMA$LLM$REASONING_EFFORT$LABEL)}
      isClearable={false}
      isDisabled={isDisabled}
      items={[
        {
          key: AGENT_DEFAULT_EFFORT_KEY,
          label: defaultEffort
            ? t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT_IS, { model: defaultEffort })
            : t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT),
        },
        ...efforts.map(({ value, label }) => ({ key: value, label })),
      ]}
      selectedKey={fields.acpEffort || AGENT_DEFAULT_EFFORT_KEY}
      onSelectionChange={(key) =>
        change({ acpEffort: key === null || key === AGENT_DEFAULT_EFFORT_KEY ? "" : key })
      }
    />
  );
}

/** The model that an external agent runs, and how much it thinks. */
export function AcpModelFields({ block, isDisabled }: AcpModelFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const note = useModelNote(block);
  const { hasAgentDefault, models, selectedKey } = block.modelChoices;
  // False when the agent can't choose and no models are known. The selected key is then the custom
  // one, so the text field still appears, labelled as the model itself and not as an alternative
  // to a list.
  const hasChoice = hasAgentDefault || models.length > 0;
  return (
    <div className="flex min-w-0 flex-col gap-4">
      {hasChoice && <ModelDropdown block={block} isDisabled={isDisabled} />}
      {block.efforts.length > 0 && <EffortDropdown block={block} isDisabled={isDisabled} />}
      {selectedKey === CUSTOM_MODEL_KEY && (
        <SettingsInput
          testId="agent-acp-custom-model"
          label={t(hasChoice ? I18nKey.SETTINGS$AGENT_CUSTOM_MODEL : I18nKey.SETTINGS$AGENT_MODEL)}
          showOptionalTag
          isDisabled={isDisabled}
          value={block.fields.acpModel}
          // Else the first letter would become a model of the list, and the field would go.
          onChange={(acpModel) => block.change({ acpModel, isCustomAcpModel: true })}
        />
      )}
      <div className="text-muted flex flex-col gap-1 text-xs">
        {note && <p data-testid="agent-acp-model-note">{note}</p>}
        <p>{t(I18nKey.SETTINGS$AGENT_MODEL_HINT)}</p>
      </div>
    </div>
  );
}
