import type { TavrelExtension, TavrelExtensionConsent } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { forgetHungStart } from "#/stores/extension-starts.ts";
import { useTavrelExtensionChange } from "./use-tavrel-extension-change.ts";

type EnabledChange = {
  /** As the user has seen it. */
  extension: TavrelExtension;
  enabled: boolean;
  /** For an app with a backend of its own. */
  consent?: TavrelExtensionConsent | undefined;
};

/** Nothing but the user's own answer to the question whether he trusts the app may enable it. */
export const useSetTavrelExtensionEnabled = () =>
  useTavrelExtensionChange(async (service, { extension, enabled, consent }: EnabledChange) => {
    const { name, installed_at } = extension;
    if (enabled) {
      const installed = await service.listInstalled();
      // Another window may have put another version in its place.
      if (!installed.some((app) => app.name === name && app.installed_at === installed_at)) {
        throw new Error(i18n.t(I18nKey.SETTINGS$APPS_BACKEND_ERROR));
      }
      forgetHungStart(getActiveBackend(), name);
    }
    await service.setEnabled(name, enabled, consent);
  });
