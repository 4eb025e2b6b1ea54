/*
 * Shows the agent_context section of the agent settings and leaves everything else to
 * SdkSectionPage.
 */
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";

export function AgentContextSettingsPage() {
  return (
    <SdkSectionPage
      settingsSources={[{ settingsSource: "agent_settings", sectionKeys: ["agent_context"] }]}
    />
  );
}
