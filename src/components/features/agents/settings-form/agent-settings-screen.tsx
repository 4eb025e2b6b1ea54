/*
 * Shows what an agent profile sets for its agent and leaves saving to the caller. The screen waits
 * until the settings and their schema are loaded, or shows a notice with a retry when the settings
 * couldn't be read. The form then keeps its state in useAgentSettingsForm: sections get their
 * current choice from it and hand changes back, and the agent type decides which of them appear.
 * The children function receives the form's save control, so that the caller can place its own
 * buttons below.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  supportsProfileSecretRefs,
  supportsProfileSkills,
  usesProfileScopedRouters,
} from "#/api/backend-registry/profile-capabilities.ts";
import { SettingsLoading } from "#/components/blocks/settings-form/settings-loading.tsx";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useAgentSettingsSchema } from "#/hooks/settings/use-settings-schema.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AgentSection } from "#/utils/extensions/agent-section-address.ts";
import { AcpAgentBlockFields } from "../acp/acp-agent-block-fields.tsx";
import type { AgentSettingsOverride } from "../profile-to-agent-settings-override.ts";
import { BehaviorSection } from "./sections/behavior-section.tsx";
import { McpSection } from "./sections/mcp-section.tsx";
import { RouterSection } from "./sections/router-section.tsx";
import { SecretsSection } from "./sections/secrets-section.tsx";
import { SkillsSection } from "./sections/skills-section.tsx";
import {
  type AgentProfileSaveControl,
  type AgentSettingsFormOptions,
  useAgentSettingsForm,
} from "./use-agent-settings-form.ts";

type AgentSettingsScreenProps = {
  agentSettingsOverride: AgentSettingsOverride | null;
  /** Whether it is the profile that follows the settings. */
  isDefaultProfile?: boolean;
  /** Is open, and on the screen. */
  firstSection?: AgentSection | undefined;
  /** Stands first. */
  profileNameField?: ReactNode;
  /** For the product's own agent; others bring their models along. */
  llmPicker?: ReactNode;
  /** Stands below the form, and saves it. */
  children: (control: AgentProfileSaveControl) => ReactNode;
};

/** Everything that an agent profile says of its agent. Saves nothing itself. */
export function AgentSettingsScreen(props: AgentSettingsScreenProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  const readAgain = useReadSettingsAgain();
  const { data: schema, isLoading } = useAgentSettingsSchema(settings?.agent_settings_schema);
  // The settings are then mere defaults in place of those that couldn't be read, and a form begun
  // from them would show values that the user never chose.
  const isUnreadable = settings?.is_substitute === "defaults";
  /** What the user has begun outlives a later failure. */
  const [isOpen, setIsOpen] = useState(false);
  // Set during rendering, which makes React render again at once without showing the loading state
  // in between. The check of isOpen keeps this from looping, and nothing sets it back to false.
  if (!isOpen && settings && !isUnreadable && !isLoading) setIsOpen(true);

  // Comes before the check for unreadable settings: a refetch that fails later leaves the form
  // mounted, and with it what was typed.
  if (settings && isOpen)
    return <AgentSettingsForm {...props} settings={settings} schema={schema} />;
  // Covers settings that haven't arrived and a schema that is still loading.
  if (!isUnreadable) return <SettingsLoading onRetry={readAgain} />;
  return (
    <SettingsNotice
      testId="agent-settings-failure"
      text={settings?.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR)}
      onRetry={readAgain}
    />
  );
}

/**
 * A component of its own because its hook needs loaded settings, and hooks can't be called
 * conditionally in the screen above.
 */
function AgentSettingsForm({
  agentSettingsOverride: override,
  isDefaultProfile = false,
  firstSection,
  profileNameField,
  llmPicker,
  children,
  settings,
  schema,
}: AgentSettingsScreenProps & Pick<AgentSettingsFormOptions, "settings" | "schema">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The hook owns the form's state. Sections such as secrets, MCP and router read their choice
  // from state, get what was there at the start from loaded, and pass just their own part to
  // update.
  const form = useAgentSettingsForm({ override, settings, schema, isDefaultProfile });
  const { state, loaded, update, agentType, acp } = form;
  // The model picker, skills, behavior and router are for this agent type alone, the ACP fields
  // for the other. MCP appears for both, and so do secrets where the backend supports them.
  const isOwnAgent = agentType === "velquin";
  // Both conditions are needed: once the default profile is switched to an ACP agent, its secrets
  // and MCP servers are treated as choices of its own.
  const followsSettings = isDefaultProfile && isOwnAgent;
  // Locks the fields and sections that take this flag while the ACP credentials are being saved,
  // so that they don't change under a running save.
  const isDisabled = acp.credentials.isSaving;
  return (
    <>
      <div className="flex flex-col gap-6">
        {profileNameField}
        {isOwnAgent && llmPicker}
        <div className="flex flex-col items-start gap-2.5">
          <span className="text-sm">{t(I18nKey.SETTINGS$NAV_AGENT)}</span>
          <SegmentedToggle
            testId="agent-type"
            ariaLabel={t(I18nKey.SETTINGS$NAV_AGENT)}
            value={agentType}
            options={[
              { value: "velquin", label: t(I18nKey.SETTINGS$AGENT_TYPE_VELQUIN) },
              { value: "acp", label: t(I18nKey.SETTINGS$AGENT_TYPE_ACP) },
            ]}
            onChange={form.switchType}
          />
        </div>
        {!isOwnAgent && <AcpAgentBlockFields block={acp} isDisabled={isDisabled} />}
      </div>
      <div className="flex flex-col gap-3">
        {supportsProfileSecretRefs() && (
          <SecretsSection
            choice={state.secrets}
            onChange={(secrets) => update({ secrets })}
            loadedNames={loaded.secrets.names}
            credentialNames={isOwnAgent ? [] : acp.credentials.fields.map((field) => field.name)}
            hasAll={followsSettings}
            isDisabled={isDisabled}
          />
        )}
        <McpSection
          isShownFirst={firstSection === "mcp"}
          config={settings.mcp_config}
          choice={state.mcp}
          loadedNames={loaded.mcp.names}
          onChange={(mcp) => update({ mcp })}
          onRenamed={form.renameMcpServer}
          followsSettings={followsSettings}
          isDisabled={isDisabled}
        />
        {isOwnAgent && supportsProfileSkills() && (
          <SkillsSection
            isShownFirst={firstSection === "skills"}
            skills={form.skills}
            isDefaultProfile={isDefaultProfile}
            isDisabled={isDisabled}
          />
        )}
        {isOwnAgent && <BehaviorSection form={form} schema={schema} isDisabled={isDisabled} />}
        {isOwnAgent && usesProfileScopedRouters() && (
          <RouterSection
            router={state.router}
            loadedRouter={loaded.router}
            onChange={(router) => update({ router })}
            onEditingChange={form.setIsRouterEditing}
          />
        )}
      </div>
      {children(form.control)}
    </>
  );
}
