/*
 * Sends one request to the active backend's plugins service and tells the user the outcome by
 * toast. A caller gives the request and its options; the variables of mutate reach that request
 * unchanged. Once it has settled, the queries it may have changed are invalidated.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { connect, type Connected } from "#/api/connect.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  displayErrorToast,
  displayRequestErrorToast,
  displaySuccessToast,
} from "#/utils/toasts.tsx";

/**
 * Shared by these mutations, so useIsPluginBusy can find the running ones and compare their
 * variables with a plugin. Variables must therefore be a name, an object with a name, or an
 * install request.
 */
export const PLUGIN_CHANGE_MUTATION_KEY = ["plugin-change"] as const;

/** A change of the active backend's installed plugins. It tells the user itself how it went. */
export function usePluginChange<Variables>(
  change: (service: Connected<typeof PluginsService>, variables: Variables) => Promise<unknown>,
  options: {
    success?: I18nKey;
    /** It shows in the catalogue, too. */
    changesCatalogue?: boolean;
  } = {},
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => change(connect(active, PluginsService), variables),
    mutationKey: PLUGIN_CHANGE_MUTATION_KEY,
    meta: { disableToast: true },
    onSuccess() {
      if (options.success) displaySuccessToast(t(options.success));
    },
    onError(error) {
      // 409 has a text of its own; other errors go through the general request toast.
      if (isSdkHttpStatusError(error, 409)) {
        displayErrorToast(t(I18nKey.SETTINGS$PLUGINS_ALREADY_INSTALLED));
      } else displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    },
    // Also after a failure: maybe only the answer got lost.
    async onSettled() {
      const { installed, marketplace } = PLUGINS_QUERY_KEYS;
      const stale = options.changesCatalogue ? [installed, marketplace] : [installed];
      // Awaited, so the mutation stays pending, and the plugin busy, until the active queries have
      // been fetched again.
      await Promise.all(stale.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    },
  });
}
