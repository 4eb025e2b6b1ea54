/*
 * Describes four changes of plugins to useExtensionChange: which request to send, which query keys
 * it makes stale, and which texts tell the outcome. Installing and uninstalling also name the
 * marketplace, while switching and refreshing leave it out.
 */
import type { InstallPluginRequest } from "@velquin/agent-server-client";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useExtensionChange } from "#/hooks/extensions/use-extension-change.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";

const { marketplace } = PLUGINS_QUERY_KEYS;
/** With what the next agent can know. */
const installed = [PLUGINS_QUERY_KEYS.installed, ["skills"]];

/**
 * The only one with a text for a conflict, as the plugin may be there already.
 */
export const useInstallPlugin = () =>
  useExtensionChange(
    PluginsService,
    (service, request: InstallPluginRequest) => service.installPlugin(request),
    {
      kind: "plugin",
      stale: [...installed, marketplace],
      success: I18nKey.SETTINGS$PLUGINS_INSTALL_SUCCESS,
      conflict: I18nKey.SETTINGS$PLUGINS_ALREADY_INSTALLED,
    },
  );

/**
 * Gives no success text, unlike the other three.
 */
export const useSetPluginEnabled = () =>
  useExtensionChange(
    PluginsService,
    (service, { name, enabled }: { name: string; enabled: boolean }) =>
      service.setPluginEnabled(name, enabled),
    { kind: "plugin", stale: installed },
  );

/** Updates a plugin from its source. */
export const useRefreshPlugin = () =>
  useExtensionChange(PluginsService, (service, name: string) => service.refreshPlugin(name), {
    kind: "plugin",
    stale: installed,
    success: I18nKey.SETTINGS$PLUGINS_REFRESH_SUCCESS,
  });

/**
 * Takes the plugin's name alone, whereas installing takes a whole request.
 */
export const useUninstallPlugin = () =>
  useExtensionChange(PluginsService, (service, name: string) => service.uninstallPlugin(name), {
    kind: "plugin",
    stale: [...installed, marketplace],
    success: I18nKey.SETTINGS$PLUGINS_UNINSTALL_SUCCESS,
  });
