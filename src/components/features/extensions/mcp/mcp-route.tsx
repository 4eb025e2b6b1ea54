import { Navigate, useLocation } from "react-router";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { ExtensionsPage } from "../extensions-page.tsx";
import { resolveExtensionsPath } from "../extensions-nav-items.ts";

/** Most backends have no need for it: they keep the servers with their agents. */
const McpScreen = createLaterComponent(async () => (await import("./mcp-screen.tsx")).McpScreen);

export function McpRoute() {
  const scopeKey = getBackendScopeKey(useActiveBackend());
  const hasUnifiedProfiles = useUnifiedAgentProfilesAvailable();
  const { search } = useLocation();
  const pathname = resolveExtensionsPath("/mcp", { hasUnifiedProfiles });
  if (pathname !== "/mcp") return <Navigate to={{ pathname, search }} replace />;
  return (
    <ExtensionsPage testId="mcp-page">
      {/* Nothing of one backend is shown for another, and its dialogs close. */}
      <McpScreen key={scopeKey} fallback={<LoadingSpinner size="large" className="m-auto" />} />
    </ExtensionsPage>
  );
}
