/*
 * Fetches the tar archive of an automation and hands it to the browser as a download. The
 * automation is given with the call and not to the hook, so one mutation can serve several
 * automations, and its pending state tells when a download is under way.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** Saves the archive with what an automation runs. */
export function useDownloadTarball() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  return useMutation({
    async mutationFn({ id, name }: Automation) {
      // Awaited before the blob is built, so a failed fetch saves no file and goes to onError.
      const bundle = await connect(active, AutomationService).fetchTarballBytes(id);
      downloadBlob(new Blob([bundle], { type: "application/x-tar" }), `${name}.tar`);
    },
    onError: (error) => displayErrorToast(getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC))),
    meta: { disableToast: true },
  });
}
