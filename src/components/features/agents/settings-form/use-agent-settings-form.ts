/*
 * Holds the state of the agent settings form and turns it into the control with which the
 * surrounding editor checks and saves it. The override seeds two copies: loaded, the baseline, and
 * state, which the sections edit through update; comparing them tells whether something changed.
 * The hooks for the external agent, the tools and the skills work on parts of that state. Changes
 * to MCP servers made outside the form go into both copies, so that they do not count as the
 * user's edits.
 */
import type { AgentProfileDraft, SettingsSchema } from "@velquin/agent-server-client";
import { useState } from "react";
import {
  supportsProfileSecretRefs,
  supportsProfileSkills,
  supportsProfileSystemPrompt,
  supportsProfileToolCatalog,
  usesProfileScopedRouters,
} from "#/api/backend-registry/profile-capabilities.ts";
import type { Settings } from "#/api/settings/settings.ts";
import type { SettingsSaveControl } from "#/components/blocks/settings-form/settings-save-control.ts";
import { enabledMcpServerNames } from "#/utils/profiles/profile-resource-refs.ts";
import { normalizeFieldValue } from "#/utils/settings-schema/field-values.ts";
import { formValuesToProfileSection } from "#/utils/settings-schema/profile-behavior.ts";
import { getSchemaFields, type MaybeSchema } from "#/utils/settings-schema/settings-fields.ts";
import { type AgentType, useAcpAgentBlock } from "../acp/use-acp-agent-block.ts";
import type { AgentSettingsOverride } from "../profile-to-agent-settings-override.ts";
import {
  type AgentSettingsState,
  hasScopeChanged,
  hasSystemPromptChanged,
  haveToolsChanged,
  type ScopeChoice,
  seedAgentSettingsState,
  toScopeChoice,
} from "./agent-settings-state.ts";
import { buildAgentProfileFields } from "./build-agent-profile-fields.ts";
import type { BehaviorSectionKey } from "./sections/profile-behavior-fields.tsx";
import { useSkillChoice } from "./use-skill-choice.ts";
import { useToolChoice } from "./use-tool-choice.ts";

/** What the form gives to the editor around it, which saves in its place. */
export type AgentProfileSaveControl = {
  agentType: AgentType;
  /**
   * Says only whether a save makes sense now; building the fields can still throw.
   */
  isValid: boolean;
  isDirty: boolean;
  /** Throws what the user got wrong. */
  buildAgentProfileFields: () => AgentProfileDraft;
  /** What was typed to sign an external agent in, which becomes secrets. */
  credentials: {
    /**
     * Also counted in the isDirty of the whole control, so typed credentials alone make the form
     * dirty.
     */
    isDirty: boolean;
    /** False after a failure, which the user has been told. */
    save: (options?: { silent?: boolean }) => Promise<boolean>;
    reset: () => void;
  };
};

export type AgentSettingsFormOptions = {
  /**
   * Null starts the form as the product's own agent.
   */
  override: AgentSettingsOverride | null;
  settings: Settings;
  schema: MaybeSchema;
  isDefaultProfile: boolean;
};

/**
 * A section is missing here until it has handed over its control.
 */
type BehaviorControls = Partial<Record<BehaviorSectionKey, SettingsSaveControl>>;

/** The section as its fields say, unless the profile keeps what it has. */
function buildBehaviorSection(
  schema: SettingsSchema,
  key: BehaviorSectionKey,
  control: SettingsSaveControl | undefined,
  hasStored: boolean,
): Record<string, unknown> | undefined {
  // Undefined means that the profile keeps its section. That holds when the section was never
  // shown, or when one is stored and untouched. With nothing stored, the values are written even
  // if the user changed none.
  if (!control || (hasStored && !control.isDirty)) return undefined;
  return formValuesToProfileSection(schema, key, control.values);
}

/** The state of the form. It starts from the profile once: another profile needs another form. */
export function useAgentSettingsForm({
  override,
  settings,
  schema,
  isDefaultProfile,
}: AgentSettingsFormOptions) {
  // Undefined for an external agent and for no profile at all, so what is read from it below falls
  // back to its default.
  const agent = override?.agent_kind === "velquin" ? override : undefined;
  // Read on the first render only. A later override would not reach these states, which is why
  // another profile needs a new form.
  const [loaded, setLoaded] = useState(() => seedAgentSettingsState(override));
  const [state, setState] = useState(loaded);
  const [agentType, setAgentType] = useState<AgentType>(override?.agent_kind ?? "velquin");
  const [behavior, setBehavior] = useState<BehaviorControls>({});
  /** A router that is half written would not be saved. */
  const [isRouterEditing, setIsRouterEditing] = useState(false);
  // Merges into the latest state, so several patches in a row do not overwrite each other. The
  // merge is shallow: a nested value such as secrets has to be passed whole.
  const update = (patch: Partial<AgentSettingsState>) =>
    setState((current) => ({ ...current, ...patch }));

  const acp = useAcpAgentBlock({
    override,
    agentType,
    secretsMode: state.secrets.mode,
    selectedSecrets: state.secrets.names,
    // Adds without duplicates: A with A and B added gives A and B. The mode stays as it is.
    addSecrets: (names) =>
      setState(({ secrets, ...others }) => ({
        ...others,
        secrets: { ...secrets, names: [...new Set([...secrets.names, ...names])] },
      })),
  });
  const tools = useToolChoice(state.tools, loaded.tools.names ?? [], {
    enabled: supportsProfileToolCatalog(),
  });
  const skills = useSkillChoice(override, state.skills, (edited) => update({ skills: edited }), {
    enabled: supportsProfileSkills(),
  });

  // Null without a schema, or when the schema lacks this field.
  const concurrencyField =
    getSchemaFields(schema).find(({ key }) => key === "tool_concurrency_limit") ?? null;
  const loadedConcurrency = concurrencyField
    ? String(normalizeFieldValue(concurrencyField, agent?.tool_concurrency_limit))
    : "";
  // The state has no value until the user edits the field, and the loaded text shows through. A
  // cleared field is an empty string, which still counts as an edit. With "4" loaded, "8" is a
  // change, and typing "4" again undoes it.
  const toolConcurrency = state.toolConcurrency ?? loadedConcurrency;

  const isAcp = agentType === "acp";
  const { mode, text } = state.systemPrompt;
  const hasRouterChanged = state.router !== loaded.router;
  // A function, so that it is evaluated only for the product's own agent; an external one is
  // judged by acp.isChanged.
  const hasAgentChanged = () =>
    toolConcurrency !== loadedConcurrency ||
    hasSystemPromptChanged(state, loaded) ||
    haveToolsChanged(state, loaded) ||
    hasRouterChanged ||
    skills.isChanged ||
    Object.values(behavior).some(({ isDirty }) => isDirty);

  // The type, the scopes and the credentials count as changes for either kind of agent. An
  // external agent needs a command to be valid; the own one needs a finished router and, outside
  // standard mode, a prompt that is not blank. The router is passed on only if it changed.
  const control: AgentProfileSaveControl = {
    agentType,
    isValid: isAcp
      ? acp.hasCommand
      : !isRouterEditing && (mode === "standard" || text.trim() !== ""),
    isDirty:
      agentType !== (override?.agent_kind ?? "velquin") ||
      hasScopeChanged(state, loaded) ||
      acp.credentials.isDirty ||
      (isAcp ? acp.isChanged : hasAgentChanged()),
    buildAgentProfileFields: () =>
      buildAgentProfileFields({
        ...acp.fields,
        isAcp,
        mcpMode: state.mcp.mode,
        selectedMcpServers: state.mcp.names,
        secretsMode: state.secrets.mode,
        selectedSecrets: state.secrets.names,
        secretRefsSupportedOnProfile: supportsProfileSecretRefs(),
        skillEnablement: supportsProfileSkills() ? skills.enablement : undefined,
        toolsMode: state.tools.mode,
        selectedTools: tools.selected,
        loadedTools: agent?.tools ?? [],
        toolCatalogLoaded: tools.isLoaded,
        router: usesProfileScopedRouters() && hasRouterChanged ? state.router : undefined,
        systemPromptMode: mode,
        systemPromptText: text,
        systemPromptEditable: supportsProfileSystemPrompt(),
        ...(!isAcp &&
          schema && {
            condenser: buildBehaviorSection(
              schema,
              "condenser",
              behavior.condenser,
              Boolean(agent?.condenser),
            ),
            verification: buildBehaviorSection(
              schema,
              "verification",
              behavior.verification,
              Boolean(agent?.verification),
            ),
          }),
        toolConcurrencyField: concurrencyField,
        toolConcurrency,
      }),
    credentials: acp.credentials,
  };

  const followsSettings = isDefaultProfile && !isAcp;
  const enabledServers = enabledMcpServerNames(settings);
  // Compared as text, since a new array with the same names would never equal the old one. Null
  // means that the form does not follow the settings.
  const followed = followsSettings ? JSON.stringify(enabledServers) : null;
  const [lastFollowed, setLastFollowed] = useState(followed);
  // Adjusts the state during rendering, which React answers by rendering again at once. Storing
  // the new value first is what ends this: without it the condition would hold each time. If
  // either side is null, following has just begun or ended, and switchType has set the servers.
  if (followed !== lastFollowed) {
    setLastFollowed(followed);
    // Else the next save would undo what was switched beside the form.
    if (followed !== null && lastFollowed !== null) changeMcp(() => toScopeChoice(enabledServers));
  }

  /** For what is saved already, also in the profile. */
  function changeMcp(change: (choice: ScopeChoice) => ScopeChoice) {
    // The baseline moves along with the state, so this change alone does not make the form dirty,
    // and the user's other edits remain.
    setLoaded((current) => ({ ...current, mcp: change(current.mcp) }));
    setState((current) => ({ ...current, mcp: change(current.mcp) }));
  }

  // Null stands for a removed server. With a and b chosen, renaming a to c gives c and b, and
  // removing a leaves b.
  function renameMcpServer(name: string, newName: string | null) {
    const rename = (known: string) => (known === name ? newName : known);
    changeMcp(({ mode, names }) => ({
      mode,
      names: names.map(rename).filter((known) => known !== null),
    }));
  }

  function switchType(type: AgentType) {
    // Choosing the current type again must not reset the router flag or the chosen servers.
    if (type === agentType) return;
    setAgentType(type);
    // Otherwise an unfinished router would still make the form invalid after coming back to the
    // own agent.
    setIsRouterEditing(false);
    acp.switchType(type);
    // Only the product's own agent follows the settings.
    if (!isDefaultProfile) return;
    const isOwn = type === "velquin";
    // In the default profile the own agent takes the servers enabled in the settings, and an
    // external one gets back those of the baseline.
    update({ mcp: isOwn ? toScopeChoice(enabledServers) : loaded.mcp });
  }

  return {
    control,
    state,
    loaded,
    update,
    agentType,
    switchType,
    renameMcpServer,
    acp,
    tools,
    skills,
    concurrency: concurrencyField && { field: concurrencyField, text: toolConcurrency },
    stored: { condenser: agent?.condenser, verification: agent?.verification },
    setIsRouterEditing,
    // Replaces the control of one section and keeps the others. Each call makes a new object and
    // so causes another render.
    setBehaviorControl: (key: BehaviorSectionKey, section: SettingsSaveControl) =>
      setBehavior((controls) => ({ ...controls, [key]: section })),
  };
}
