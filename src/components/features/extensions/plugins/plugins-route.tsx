import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { ExtensionsPage } from "../extensions-page.tsx";
import { PluginsScreen } from "./plugins-screen.tsx";

export function PluginsRoute() {
  const scopeKey = getBackendScopeKey(useActiveBackend());
  return (
    <ExtensionsPage testId="skills-plugins-screen">
      {/* Nothing of one backend is shown for another, and its dialogs close. */}
      <PluginsScreen key={scopeKey} />
    </ExtensionsPage>
  );
}
