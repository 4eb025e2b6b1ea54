/*
 * Shows the automations dashboard inside a factory's page. FactoryPage supplies the factory's id
 * and the onAdd callback, and the dashboard receives both.
 */
import { AutomationsDashboard } from "#/components/features/automations/list/automations-dashboard.tsx";
import { FactoryPage } from "#/components/features/factories/factory-page.tsx";

export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";

export default function FactoryDetailRoute() {
  return (
    <FactoryPage>
      {(id, onAdd) => <AutomationsDashboard factoryId={id} onAdd={onAdd} embedded />}
    </FactoryPage>
  );
}
