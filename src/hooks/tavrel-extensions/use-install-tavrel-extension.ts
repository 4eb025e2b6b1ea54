/*
 * Sends the request to install an app through the shared hook for app changes, and adds the
 * messages for success and failure.
 */
import type { InstallTavrelExtensionRequest } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { displayRequestErrorToast, showErrorToast } from "#/utils/toasts.tsx";
import { useTavrelExtensionChange } from "./use-tavrel-extension-change.ts";

/** Installs an app, which is disabled until the user has read what it is. */
export const useInstallTavrelExtension = () =>
  useTavrelExtensionChange(
    (service, request: InstallTavrelExtensionRequest) => service.install(request),
    {
      success: I18nKey.SETTINGS$APPS_INSTALL_SUCCESS,
      onError(error) {
        // A conflict means that the app is already there, so it gets a message of its own instead
        // of the generic one.
        if (isSdkHttpStatusError(error, 409)) {
          showErrorToast(i18n.t(I18nKey.SETTINGS$APPS_ALREADY_INSTALLED));
        } else displayRequestErrorToast(error, i18n.t(I18nKey.ERROR$GENERIC));
      },
    },
  );
