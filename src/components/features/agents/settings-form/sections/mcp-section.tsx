/*
 * Lets the user give an agent all servers or a choice of them, and manage the installed ones in
 * the same place. The config is flattened into a list, which feeds the switches, the setup below
 * and the search for names that no longer match a server. Names that the profile was loaded with
 * stay on offer even when their server is gone, so that they can be switched off. The setup is
 * fetched and mounted only while the section is open.
 */
import type { McpConfig } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { flattenMcpConfig, type OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";
import type { ScopeChoice } from "../agent-settings-state.ts";
import { AgentSettingsSection } from "../agent-settings-section.tsx";
import { ScopeField } from "./scope-field.tsx";
import { SectionHint, SectionWarning } from "./section-notes.tsx";

/** Brings the catalogue along, which most people who change an agent don't need. */
const AgentMcpSetup = createLaterComponent(
  async () => (await import("./agent-mcp-setup.tsx")).AgentMcpSetup,
);

type McpSectionProps = {
  isShownFirst: boolean;
  /** The servers of the settings. */
  config: McpConfig;
  /**
   * In standard mode its names are not in force, but they are kept for a return to custom mode.
   */
  choice: ScopeChoice;
  /** What the profile names, also when it is no longer installed. */
  loadedNames: string[];
  onChange: (choice: ScopeChoice) => void;
  onRenamed: OnMcpServerRenamed;
  /** Whether the switches here are those of the settings. */
  followsSettings: boolean;
  isDisabled: boolean;
};

export function McpSection({
  isShownFirst,
  config,
  choice,
  loadedNames,
  onChange,
  onRenamed,
  followsSettings,
  isDisabled,
}: McpSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Begins like the section itself, so that a section shown first has its setup at once. Closing
  // the section unmounts the setup, along with a dialog open in it.
  const [isOpen, setIsOpen] = useState(isShownFirst);
  const servers = flattenMcpConfig(config);
  const installed = servers.map(({ name, type }) => ({ name, description: type }));
  // Also the first choice on a change to custom mode if no names are remembered: the user then
  // begins with all servers on and switches off what is unwanted.
  const installedNames = installed.map(({ name }) => name);
  const isMissing = (name: string) => !installedNames.includes(name);
  // Built from the loaded names, not from the current choice, so that a row stays in the list
  // after it is switched off. With git installed and git and old loaded, the rows are git and old.
  const missingItems = loadedNames.filter(isMissing).map((name) => ({ name }));
  // Built from the current choice, so the warning goes away once the user has switched off the
  // missing names. Standard mode names no servers and so can't miss one.
  const chosenMissing = choice.mode === "custom" ? choice.names.filter(isMissing) : [];
  const choiceHint =
    choice.mode === "custom"
      ? I18nKey.SETTINGS$AGENT_PROFILE_MCP_CHOOSE_HINT
      : I18nKey.SETTINGS$AGENT_PROFILE_MCP_ALL_HINT;
  return (
    <AgentSettingsSection
      testId="agent-mcp-section"
      title={t(I18nKey.SETTINGS$AGENT_PROFILE_MCP)}
      isShownFirst={isShownFirst}
      onToggle={setIsOpen}
    >
      <ScopeField
        testId="agent-mcp"
        label={t(I18nKey.SETTINGS$AGENT_PROFILE_MCP)}
        modes={{
          standard: t(I18nKey.SETTINGS$AGENT_PROFILE_MCP_ALL),
          custom: t(I18nKey.SETTINGS$AGENT_PROFILE_MCP_CHOOSE),
        }}
        items={[...installed, ...missingItems]}
        emptyText={t(I18nKey.SETTINGS$AGENT_PROFILE_MCP_NONE)}
        choice={choice}
        onChange={onChange}
        getFirstNames={() => (choice.names.length > 0 ? choice.names : installedNames)}
        isDisabled={isDisabled}
      />
      {chosenMissing.length > 0 && (
        <SectionWarning testId="agent-mcp-dangling">
          {t(I18nKey.SETTINGS$AGENT_PROFILE_MCP_DANGLING, { names: formatList(chosenMissing) })}
        </SectionWarning>
      )}
      <SectionHint>
        {t(followsSettings ? I18nKey.SETTINGS$AGENT_PROFILE_DEFAULT_MCP_NOTE : choiceHint)}
      </SectionHint>
      {isOpen && <AgentMcpSetup servers={servers} onRenamed={onRenamed} />}
    </AgentSettingsSection>
  );
}
