/*
 * Holds the state of the external-agent part of an agent form and derives the rest from it on each
 * render. The loaded fields stay fixed for comparison, while edits go to a second copy. The
 * command text determines the preset, both decide what model discovery is asked, and its answer
 * feeds the models and efforts on offer. `switchType` has to be called while `agentType` still has
 * its old value, since an equal type is ignored.
 */
import { useState } from "react";
import { supportsProfileSecretRefs } from "#/api/backend-registry/profile-capabilities.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAcpCredentialForm } from "#/hooks/acp/use-acp-credential-form.ts";
import { useAcpModelDiscovery } from "#/hooks/acp/use-acp-model-discovery.ts";
import { parseAcpCommandLine } from "#/utils/acp/command-line.ts";
import { getAcpProviderSecrets } from "#/utils/acp/credentials.ts";
import {
  ACP_CUSTOM_PROVIDER_KEY,
  type AcpProvider,
  getAcpProvidersForBackend,
} from "#/utils/acp/providers.ts";
import {
  type AcpAgentFields,
  choosePreset,
  editCommand,
  findAcpPreset,
  toAcpAgentFields,
} from "./acp-agent-fields.ts";
import { AGENT_DEFAULT_MODEL_KEY, getAcpModelChoices } from "./acp-model-choices.ts";

export type AgentType = "velquin" | "acp";

type AcpAgentBlockOptions = {
  /** The profile that the form starts from. Another one needs another form. */
  override: Record<string, unknown> | null;
  agentType: AgentType;
  /** With "custom", the agent may use the selected secrets only. */
  secretsMode: "standard" | "custom";
  selectedSecrets: string[];
  /** Chooses those that aren't chosen yet. */
  addSecrets: (names: string[]) => void;
};

export type AcpAgentBlock = ReturnType<typeof useAcpAgentBlock>;

/** The part of the agent form that is about an external agent. */
export function useAcpAgentBlock({
  override,
  agentType,
  secretsMode,
  selectedSecrets,
  addSecrets,
}: AcpAgentBlockOptions) {
  const providers = getAcpProvidersForBackend(useActiveBackend().backend.kind);
  const [loaded] = useState(() => toAcpAgentFields(override));
  const [edited, setEdited] = useState(loaded);
  /** Half a command line may be another program, so it isn't started before it is whole. */
  const [finishedCommand, setFinishedCommand] = useState(loaded.commandText);
  // The updater form merges into the newest state, so several changes in one event add up instead
  // of the last one undoing the others.
  const change = (changes: Partial<AcpAgentFields>) =>
    setEdited((previous) => ({ ...previous, ...changes }));

  const commandTokens = parseAcpCommandLine(edited.commandText);
  const preset = findAcpPreset(edited.commandText, providers);
  const selectedPreset = preset?.key ?? ACP_CUSTOM_PROVIDER_KEY;
  const isAcp = agentType === "acp";
  const isRestricted = secretsMode === "custom";

  // With "foo" loaded and "foo --b" being typed, discovery gets null until `finishCommand` runs;
  // going back to "foo" allows it again at once.
  const canAskCustom = [finishedCommand, loaded.commandText].includes(edited.commandText);
  // A preset is asked for by its key with an empty command; only a custom agent passes its own
  // tokens.
  const discovery = useAcpModelDiscovery(
    isAcp && (preset || canAskCustom) ? selectedPreset : null,
    {
      secretRefs: isRestricted && supportsProfileSecretRefs() ? selectedSecrets : null,
      command: preset ? [] : commandTokens,
    },
  );
  const modelChoices = getAcpModelChoices(edited, preset?.key ?? null, discovery);

  const { selectedKey } = modelChoices;
  const { defaultModelId } = discovery;
  // The default entry has a key of its own that is no model id, so its efforts are those of the
  // model that discovery names as the default.
  const modelId = selectedKey === AGENT_DEFAULT_MODEL_KEY ? defaultModelId : selectedKey;
  const efforts = discovery.effortsFor(modelId);
  // False only when discovery lists efforts for this model and the chosen one isn't among them.
  // Without such a list the effort is kept, so saving before discovery has answered doesn't drop
  // it.
  const isEffortOffered =
    !discovery.discovery?.efforts_by_model?.[modelId ?? ""] ||
    efforts.some(({ value }) => value === edited.acpEffort);

  // Only ever adds: the secrets of a provider chosen earlier stay selected.
  const addCredentialsOf = (provider: AcpProvider | null | undefined) => {
    if (isRestricted) addSecrets(getAcpProviderSecrets(provider?.key).map(({ name }) => name));
  };
  const selectPreset = (provider: AcpProvider | null) => {
    change(choosePreset(provider));
    // Choosing the current preset again adds no secrets, so those that the user has deselected
    // stay that way.
    if (provider !== preset) addCredentialsOf(provider);
  };

  return {
    /** For `buildAgentProfileFields`. */
    fields: {
      selectedPreset,
      isDefaultProviderCommand: preset !== undefined,
      commandTokens,
      acpModel: edited.acpModel,
      acpEffort: isEffortOffered ? edited.acpEffort : "",
      loadedAcpEffort: loaded.acpEffort,
    },
    /** Against what was loaded. */
    isChanged: (Object.keys(loaded) as (keyof AcpAgentFields)[]).some(
      (key) => edited[key] !== loaded[key],
    ),
    /** Without one, the form can't be saved. */
    hasCommand: commandTokens.length > 0,
    credentials: useAcpCredentialForm(isAcp ? preset?.key : null),
    /** To be called when the user chooses the other type of agent. */
    switchType(type: AgentType) {
      if (type === agentType) return;
      const [first] = providers;
      // The typed command survives a switch to "velquin", so coming back finds it and only adds
      // the secrets of its preset. The first provider is chosen only when there is no command.
      if (type === "velquin") change({ isCustomAcpModel: false });
      else if (commandTokens.length === 0 && first) selectPreset(first);
      else addCredentialsOf(preset);
    },

    providers,
    preset,
    commandText: edited.commandText,
    selectPreset,
    editCommand(text: string) {
      const next = findAcpPreset(text, providers);
      // `preset` still belongs to the old text here, so secrets are looked up when the match
      // changes and not on each keystroke.
      if (next !== preset) addCredentialsOf(next);
      change(editCommand(edited, text, providers));
    },
    finishCommand: () => setFinishedCommand(edited.commandText),
    discovery,
    modelChoices,
    efforts,
    change,
  };
}
