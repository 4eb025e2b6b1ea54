/*
 * Turns an automation into a JSON file and has the browser download it. buildFile picks the format
 * and, for a script, fetches its tarball from the active backend; the mutation then saves the
 * result and reports the export to tracking, or shows a toast if a step failed.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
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

async function buildFile(active: ActiveBackend, automation: Automation): Promise<Blob> {
  // A missing or empty prompt marks a script automation, whose tarball is needed for the file. One
  // with a prompt is built from what is at hand, without a request.
  const file = automation.prompt
    ? buildAutomationFile(automation)
    : buildScriptAutomationFile(
        automation,
        await connect(active, AutomationService).fetchTarballBytes(automation.id),
      );
  return new Blob([serializeAutomationFile(file)], { type: "application/json" });
}

/** Saves an automation as a file from which it can be made anew, also elsewhere. */
export function useExportAutomation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { trackAutomationExported } = useTracking();
  return useMutation({
    // The file is built in full before the download starts, so a tarball that can't be fetched
    // leaves no half file behind.
    mutationFn: async (automation: Automation) =>
      downloadBlob(await buildFile(active, automation), getAutomationFileName(automation)),
    onSuccess: () => trackAutomationExported({ backendKind: active.backend.kind }),
    onError: (error) => displayErrorToast(getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC))),
    meta: { disableToast: true },
  });
}
