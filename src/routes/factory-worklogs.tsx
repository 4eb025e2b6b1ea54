/*
 * Shows a factory's worklogs inside the factory's page, which supplies the id. The worklogs are
 * imported dynamically, so their code stays out of this route's own, and a card skeleton is passed
 * as the fallback.
 */
import { AutomationCardSkeleton } from "#/components/blocks/automations/automation-card-skeleton.tsx";
import { FactoryPage } from "#/components/features/factories/factory-page.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";

// Its entries need all that draws Markdown.
const FactoryWorklogs = createLaterComponent(
  async () =>
    (await import("#/components/features/factories/worklogs/factory-worklogs.tsx")).FactoryWorklogs,
  { isContent: true },
);

export default function FactoryWorklogsRoute() {
  return (
    <FactoryPage>
      {(id) => <FactoryWorklogs factoryId={id} fallback={<AutomationCardSkeleton />} />}
    </FactoryPage>
  );
}
