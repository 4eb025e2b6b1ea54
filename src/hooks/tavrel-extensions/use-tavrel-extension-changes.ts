import type {
  InstallTavrelExtensionRequest,
  TavrelExtension,
  TavrelExtensionConsent,
} from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { Connected } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { useExtensionChange } from "#/hooks/extensions/use-extension-change.ts";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { forgetHungStart } from "#/stores/extension-starts.ts";

/** What runs and what is shown of the apps follows the new list. */
const useTavrelExtensionChange = <Variables, Answer>(
  change: (
    service: Connected<typeof TavrelExtensionsService>,
    variables: Variables,
  ) => Promise<Answer>,
  messages: { success?: I18nKey; conflict?: I18nKey } = {},
) =>
  useExtensionChange(TavrelExtensionsService, change, {
    ...messages,
    kind: "app",
    stale: [TAVREL_EXTENSIONS_QUERY_KEYS.lists],
  });

/** Installs an app, which is disabled until the user has read what it is. */
export const useInstallTavrelExtension = () =>
  useTavrelExtensionChange(
    (service, request: InstallTavrelExtensionRequest) => service.install(request),
    {
      success: I18nKey.SETTINGS$APPS_INSTALL_SUCCESS,
      conflict: I18nKey.SETTINGS$APPS_ALREADY_INSTALLED,
    },
  );

/** Installs an app anew from where it came. */
export const useRefreshTavrelExtension = () =>
  useTavrelExtensionChange(
    (service, { source, requested_ref, repo_path }: TavrelExtension) =>
      service.install({ source, ref: requested_ref, repo_path, force: true }),
    { success: I18nKey.SETTINGS$APPS_REFRESH_SUCCESS },
  );

export const useUninstallTavrelExtension = () =>
  useTavrelExtensionChange((service, name: string) => service.uninstall(name), {
    success: I18nKey.SETTINGS$APPS_UNINSTALL_SUCCESS,
  });

/** Of the app as the user has seen it. */
type EnabledChange = Pick<TavrelExtension, "name" | "installed_at"> & {
  enabled: boolean;
  /** For an app with a backend of its own. */
  consent?: TavrelExtensionConsent | undefined;
};

/** Nothing but the user's own answer to the question whether he trusts the app may enable it. */
export const useSetTavrelExtensionEnabled = () =>
  useTavrelExtensionChange(
    async (service, { name, installed_at, enabled, consent }: EnabledChange) => {
      if (enabled) {
        const installed = await service.listInstalled();
        // Another window may have put another version in its place.
        if (!installed.some((app) => app.name === name && app.installed_at === installed_at)) {
          throw new Error(i18n.t(I18nKey.SETTINGS$APPS_BACKEND_ERROR));
        }
        forgetHungStart(getActiveBackend(), name);
      }
      await service.setEnabled(name, enabled, consent);
    },
  );
