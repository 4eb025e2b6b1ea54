import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { AgentPartRoute } from "../agent-part-route.tsx";

/** Most backends have no need for it: they keep the servers with their agents. */
const McpScreen = createLaterComponent(async () => (await import("./mcp-screen.tsx")).McpScreen, {
  isContent: true,
});

export function McpRoute() {
  return (
    <AgentPartRoute path="/mcp" testId="mcp-page">
      <McpScreen fallback={<LoadingSpinner size="large" className="m-auto" />} />
    </AgentPartRoute>
  );
}
