import type {
  AddMarketplaceRequest,
  InstallMarketplaceEntryRequest,
} from "@velquin/agent-server-client";
import { type QueryKey, useMutation, useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { connect, type Connected } from "#/api/connect.ts";
import { MarketplacesService } from "#/api/marketplaces-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  MARKETPLACES_QUERY_KEYS,
  PLUGINS_QUERY_KEYS,
  SKILL_CATALOG_QUERY_KEYS,
  TAVREL_EXTENSIONS_QUERY_KEYS,
} from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/** A change that tells the user itself how it went. It ends when the lists have been read again. */
function useMarketplaceChange<Variables, Answer>(
  change: (service: Connected<typeof MarketplacesService>, variables: Variables) => Promise<Answer>,
  { success, stale = [] }: { success?: I18nKey; stale?: readonly QueryKey[] } = {},
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => change(connect(active, MarketplacesService), variables),
    onSuccess: () => success && displaySuccessToast(t(success)),
    onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    // Also after a failure: maybe only the answer got lost.
    async onSettled() {
      const keys = [...stale, MARKETPLACES_QUERY_KEYS.all];
      await Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    },
    meta: { disableToast: true },
  });
}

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

export const useInstallMarketplaceEntry = () =>
  useMarketplaceChange(
    (service, { marketplace, request }: Installation) => service.installEntry(marketplace, request),
    {
      success: I18nKey.MARKETPLACES$INSTALLED_TOAST,
      stale: [
        ["skills"],
        SKILL_CATALOG_QUERY_KEYS.all,
        PLUGINS_QUERY_KEYS.installed,
        PLUGINS_QUERY_KEYS.marketplace,
        TAVREL_EXTENSIONS_QUERY_KEYS.all,
      ],
    },
  );
