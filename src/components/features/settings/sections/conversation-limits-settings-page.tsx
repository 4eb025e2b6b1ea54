/*
 * Shows the general section of the conversation settings, with everything else left to
 * SdkSectionPage.
 */
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";

export function ConversationLimitsSettingsPage() {
  return (
    <SdkSectionPage
      settingsSources={[{ settingsSource: "conversation_settings", sectionKeys: ["general"] }]}
    />
  );
}
