/*
 * Uninstalls a plugin by name; the catalogue is invalidated along with the installed plugins.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import { usePluginChange } from "./use-plugin-change.ts";

export const useUninstallPlugin = () =>
  usePluginChange((service, name: string) => service.uninstallPlugin(name), {
    success: I18nKey.SETTINGS$PLUGINS_UNINSTALL_SUCCESS,
    changesCatalogue: true,
  });
