import { I18nKey } from "#/i18n/declaration.ts";
import { usePluginChange } from "./use-plugin-change.ts";

/** Updates a plugin from its source. */
export const useRefreshPlugin = () =>
  usePluginChange((service, name: string) => service.refreshPlugin(name), {
    success: I18nKey.SETTINGS$PLUGINS_REFRESH_SUCCESS,
  });
