/*
 * Shows the automations dashboard without a factory; loadAutomationPage runs before it as the
 * loader.
 */
import { AutomationsDashboard } from "#/components/features/automations/list/automations-dashboard.tsx";

export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";

export default function AutomationsListRoute() {
  return <AutomationsDashboard />;
}
