/*
 * Hands the install request to the shared hook for plugin changes, with the success text and a
 * flag for the catalogue.
 */
import type { InstallPluginRequest } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { usePluginChange } from "./use-plugin-change.ts";

export const useInstallPlugin = () =>
  usePluginChange((service, request: InstallPluginRequest) => service.installPlugin(request), {
    success: I18nKey.SETTINGS$PLUGINS_INSTALL_SUCCESS,
    changesCatalogue: true,
  });
