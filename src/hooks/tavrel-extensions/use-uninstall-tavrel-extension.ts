/*
 * Uninstalls an app by its name through the shared change hook, with a success message.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import { useTavrelExtensionChange } from "./use-tavrel-extension-change.ts";

export const useUninstallTavrelExtension = () =>
  useTavrelExtensionChange((service, name: string) => service.uninstall(name), {
    success: I18nKey.SETTINGS$APPS_UNINSTALL_SUCCESS,
  });
