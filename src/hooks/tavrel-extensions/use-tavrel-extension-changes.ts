import type {
  InstallTavrelExtensionRequest,
  TavrelExtension,
  TavrelExtensionConsent,
} from "@velquin/agent-server-client";
import { servesPage } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { Connected } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { type ChangeOptions, useExtensionChange } from "#/hooks/extensions/use-extension-change.ts";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { allowExtension, disallowExtension } from "#/stores/allowed-extensions.ts";
import { forgetHungStart } from "#/stores/extension-starts.ts";
import { digestText } from "#/utils/data/digest-text.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

/** What runs and what is shown of the apps follows the new list. */
const useTavrelExtensionChange = <Variables, Answer>(
  change: (
    service: Connected<typeof TavrelExtensionsService>,
    variables: Variables,
    active: ActiveBackend,
  ) => Promise<Answer>,
  messages: Pick<ChangeOptions<Variables, Answer>, "success" | "conflict"> = {},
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
    {
      success: ({ enabled }, before) =>
        before.enabled && !enabled
          ? I18nKey.SETTINGS$APPS_REFRESH_SWITCHED_OFF
          : I18nKey.SETTINGS$APPS_REFRESH_SUCCESS,
    },
  );

export const useUninstallTavrelExtension = () =>
  useTavrelExtensionChange(
    (service, name: string, active) => {
      disallowExtension(active, name);
      return service.uninstall(name);
    },
    { success: I18nKey.SETTINGS$APPS_UNINSTALL_SUCCESS },
  );

/** Of the app as the user has seen it. */
type EnabledChange = Pick<TavrelExtension, "name" | "installed_at"> & {
  enabled: boolean;
  /** For an app with a backend of its own. */
  consent?: TavrelExtensionConsent | undefined;
};

/** Nothing but the user's own answer to the question whether he trusts the app may enable it. */
const enable = async (
  service: Connected<typeof TavrelExtensionsService>,
  { name, installed_at, consent }: EnabledChange,
  active: ActiveBackend,
) => {
  const digest = servesPage(active.backend) ? null : digestText(await service.fetchBundle(name));
  const installed = await service.listInstalled();
  // Another window may have put another version in its place.
  const seen = installed.find((app) => app.name === name && app.installed_at === installed_at);
  if (!seen) throw new Error(i18n.t(I18nKey.SETTINGS$APPS_BACKEND_ERROR));
  forgetHungStart(active, name);
  // The members of an organisation may not do it for all, and needn't when it is done.
  if (!seen.enabled) await service.setEnabled(name, true, consent);
  if (digest) allowExtension(active, name, digest);
};

export const useSetTavrelExtensionEnabled = () =>
  useTavrelExtensionChange(async (service, change: EnabledChange, active) => {
    if (change.enabled) return enable(service, change, active);
    disallowExtension(active, change.name);
    try {
      await service.setEnabled(change.name, false);
    } catch (error) {
      // It goes on for the others. Here it is off.
      if (servesPage(active.backend) || !isSdkHttpStatusError(error, 403)) throw error;
    }
  });
