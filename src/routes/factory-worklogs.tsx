import { FactoryPage } from "#/components/features/factories/factory-page.tsx";
import { FactoryWorklogs } from "#/components/features/factories/worklogs/factory-worklogs.tsx";

export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";

export default function FactoryWorklogsRoute() {
  return <FactoryPage>{(id) => <FactoryWorklogs factoryId={id} />}</FactoryPage>;
}
