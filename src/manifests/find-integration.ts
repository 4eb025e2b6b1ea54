import {
  INTEGRATION_CATALOG,
  type IntegrationCatalogEntry,
} from "@velquin/extensions/integrations";

const INTEGRATIONS = new Map(INTEGRATION_CATALOG.map((entry) => [entry.id, entry]));

/** The service of the catalogue that has this id. */
export const findIntegration = (id: string): IntegrationCatalogEntry | undefined =>
  INTEGRATIONS.get(id);
