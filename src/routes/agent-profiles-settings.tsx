/*
 * Shows the agent profiles, or leads to the settings where there are none. The config's loading
 * state is checked before the availability, so that an answer still on its way doesn't redirect
 * anyone.
 */
import { Navigate, useLocation } from "react-router";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { AgentProfilesView } from "#/components/features/agents/agent-profiles-view.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";

export default function AgentProfilesPage() {
  // Changes with each navigation, even to the same address. As part of the view's key it discards
  // the view's state.
  const { key } = useLocation();
  const scopeKey = getBackendScopeKey(useActiveBackend());
  const { isLoading } = useCloudIntegrationsConfig();
  const isAvailable = useUnifiedAgentProfilesAvailable();
  if (isLoading) return <LoadingSpinner size="large" className="mx-auto my-10" />;
  if (!isAvailable) return <Navigate to="/settings" replace />;
  // Every way here leads to the list, and nothing of one backend is shown for another.
  return <AgentProfilesView key={`${key} ${scopeKey}`} />;
}
