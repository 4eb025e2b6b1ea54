/*
 * Offers an automation as a download in two ways: as a JSON file for importing, or as the plain
 * tar archive. Both go through run, which shows any failure as a toast, and both get the archive
 * through fetchBundle when they need it.
 */
import { useTranslation } from "react-i18next";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  buildAutomationFile,
  buildScriptAutomationFile,
  getAutomationFileName,
  serializeAutomationFile,
} from "#/manifests/automation-file.ts";
import type { Automation } from "#/types/automation.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** What can be taken home of an automation. */
export function useAutomationDownloads(automation: Automation) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { trackAutomationExported } = useTracking();
  const { id, name, prompt } = automation;
  // Called at a click and not while rendering; nothing is kept, so each download fetches the
  // archive again.
  const fetchBundle = () => connect(active, AutomationService).fetchTarballBytes(id);
  // The promise resolves even after a failure, so callers needn't catch anything. The function
  // passed in has to be async: an error thrown outside a promise would not reach the catch.
  const run = (save: () => Promise<void>) =>
    save().catch((error: unknown) =>
      displayErrorToast(getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC))),
    );
  return {
    /** A file that can be imported elsewhere. */
    exportFile: () =>
      run(async () => {
        // With a prompt nothing has to be fetched. Without one, or with an empty one, the archive
        // is built into the file.
        const file = prompt
          ? buildAutomationFile(automation)
          : buildScriptAutomationFile(automation, await fetchBundle());
        const blob = new Blob([serializeAutomationFile(file)], { type: "application/json" });
        downloadBlob(blob, getAutomationFileName(automation));
        // Comes last, so an export that failed on the way isn't counted.
        trackAutomationExported({ backendKind: active.backend.kind });
      }),
    downloadTarball: () =>
      run(async () => {
        const blob = new Blob([await fetchBundle()], { type: "application/x-tar" });
        downloadBlob(blob, `${name}.tar`);
      }),
  };
}
