/*
 * Mutation hooks that change the marketplaces of an agent server. Each one names a single call of
 * `MarketplacesService` and leaves running it to `useExtensionChange`. Adding, trusting, removing
 * and refreshing share `useMarketplaceChange`, which passes the same kind and names only the
 * marketplace queries as stale. Installing an entry goes to `useExtensionChange` directly, with
 * more stale queries and a success message of its own.
 */
import type {
  AddMarketplaceRequest,
  InstallMarketplaceEntryRequest,
} from "@velquin/agent-server-client";
import type { Connected } from "#/api/connect.ts";
import { MarketplacesService } from "#/api/marketplaces-service.ts";
import { useExtensionChange } from "#/hooks/extensions/use-extension-change.ts";
import {
  MARKETPLACES_QUERY_KEYS,
  PLUGINS_QUERY_KEYS,
  SKILL_CATALOG_QUERY_KEYS,
  TAVREL_EXTENSIONS_QUERY_KEYS,
} from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";

/**
 * `Variables` is inferred from the annotated second parameter of the callback, so that annotation
 * decides what callers of each hook have to pass.
 */
const useMarketplaceChange = <Variables, Answer>(
  change: (service: Connected<typeof MarketplacesService>, variables: Variables) => Promise<Answer>,
) =>
  useExtensionChange(MarketplacesService, change, {
    kind: "marketplace",
    stale: [MARKETPLACES_QUERY_KEYS.all],
  });

export const useAddMarketplace = () =>
  useMarketplaceChange((service, request: AddMarketplaceRequest) => service.add(request));

export const useTrustMarketplace = () =>
  useMarketplaceChange((service, { name, trusted }: { name: string; trusted: boolean }) =>
    service.update(name, { trusted }),
  );

export const useRemoveMarketplace = () =>
  useMarketplaceChange((service, name: string) => service.remove(name));

/** Fetches its repository again. */
export const useRefreshMarketplace = () =>
  useMarketplaceChange((service, name: string) => service.refresh(name));

type Installation = { marketplace: string; request: InstallMarketplaceEntryRequest };

/**
 * An installed entry can show up among skills, plugins or extensions, so their queries are stale
 * along with those of the marketplaces.
 */
export const useInstallMarketplaceEntry = () =>
  useExtensionChange(
    MarketplacesService,
    (service, { marketplace, request }: Installation) => service.installEntry(marketplace, request),
    {
      kind: "marketplace",
      stale: [
        ["skills"],
        SKILL_CATALOG_QUERY_KEYS.all,
        PLUGINS_QUERY_KEYS.installed,
        PLUGINS_QUERY_KEYS.marketplace,
        TAVREL_EXTENSIONS_QUERY_KEYS.all,
        MARKETPLACES_QUERY_KEYS.all,
      ],
      success: I18nKey.MARKETPLACES$INSTALLED_TOAST,
    },
  );
