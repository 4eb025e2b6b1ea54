import { getRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import type { BackendSelection } from "#/api/backend-registry/backend.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { useBackendSwitchRedirect } from "#/hooks/backends/use-backend-switch-redirect.ts";
import {
  ENVIRONMENT_SWITCH_FADE_MS,
  getEnvironmentSwitchSnapshot,
  showEnvironmentSwitch,
} from "#/stores/environment-switch-store.ts";

/** Takes the page to another backend or organisation while the overlay says so. */
export function useEnvironmentSwitch() {
  const { setActive } = useActiveBackendContext();
  const leaveDetailPage = useBackendSwitchRedirect();

  return async ({ backendId, orgId }: BackendSelection, label: string): Promise<void> => {
    showEnvironmentSwitch(label);
    const shown = getEnvironmentSwitchSnapshot();
    await new Promise((resolve) => setTimeout(resolve, ENVIRONMENT_SWITCH_FADE_MS));
    // The user has chosen once more, and only the last choice is what the overlay says.
    if (getEnvironmentSwitchSnapshot() !== shown) return;
    if (!getRegisteredBackends().some(({ id }) => id === backendId)) return;
    leaveDetailPage();
    setActive(backendId, orgId);
  };
}
