/*
 * Reinstalls an app from its recorded source, ref and repository path, with `force` set, through
 * the shared change hook that then invalidates the lists of apps.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { useTavrelExtensionChange } from "./use-tavrel-extension-change.ts";

/** Installs an app anew from where it came. */
export const useRefreshTavrelExtension = () =>
  useTavrelExtensionChange(
    (service, { source, requested_ref, repo_path }: TavrelExtension) =>
      service.install({ source, ref: requested_ref, repo_path, force: true }),
    {
      success: I18nKey.SETTINGS$APPS_REFRESH_SUCCESS,
      // Giving a handler also makes the shared hook set `disableToast`.
      onError: (error) => displayRequestErrorToast(error, i18n.t(I18nKey.ERROR$GENERIC)),
    },
  );
