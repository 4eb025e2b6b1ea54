/*
 * Shows the condenser section of the agent settings, or sends the user to the agents page where
 * the backend offers profiles only.
 */
import { Navigate } from "react-router";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { SdkSectionPage } from "#/components/blocks/settings-form/sdk-section-page.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/**
 * The redirect replaces the history entry; otherwise Back would lead here and straight away again.
 */
export function CondenserSettingsPage() {
  const { backend } = useActiveBackend();
  // There, each agent profile has its own.
  if (offers(backend, "profilesOnly")) return <Navigate to="/agents" replace />;
  return (
    <SdkSectionPage
      settingsSources={[{ settingsSource: "agent_settings", sectionKeys: ["condenser"] }]}
    />
  );
}
