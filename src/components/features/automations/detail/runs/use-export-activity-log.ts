/*
 * Exports the run history of an automation as a CSV or JSON download. The mutation takes the
 * format, pages through the runs, maps them to records, serializes them and hands the browser a
 * blob. Success is tracked with the kind of backend; failure ends in a toast.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationFileStem } from "#/manifests/automation-file.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import {
  type ActivityLogFormat,
  toActivityLogCsv,
  toActivityLogJson,
  toActivityLogRecord,
} from "./activity-log.ts";

/**
 * Sent as the limit of a request. The next offset comes from the number of runs received, so a
 * backend that returns shorter pages is still read without gaps.
 */
const PAGE_SIZE = 100;

/**
 * Asks for one page after the other, as an offset depends on what came before. With 250 runs and
 * full pages, the offsets are 0, 100 and 200.
 */
async function fetchAllRuns(active: ActiveBackend, id: string): Promise<AutomationRun[]> {
  const service = connect(active, AutomationService);
  const all: AutomationRun[] = [];
  // Infinity lets the first request through; from then on the latest total decides, so runs added
  // during the export are counted.
  for (let total = Infinity; all.length < total;) {
    const page = await service.listAutomationRuns(id, { limit: PAGE_SIZE, offset: all.length });
    // An empty page ends the loop even if the total promises more; otherwise the same offset would
    // be requested forever.
    if (page.runs.length === 0) break;
    all.push(...page.runs);
    total = page.total;
  }
  // A run that has begun meanwhile moves the others on, the last one of a page into the next.
  return uniqueById(all);
}

/** Saves all runs of an automation in a file. */
export function useExportActivityLog(automation: Automation) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { trackAutomationActivityLogExported } = useTracking();
  return useMutation({
    async mutationFn(format: ActivityLogFormat) {
      // Nothing is saved until the last page is in: a request that fails rejects the mutation, and
      // no partial file is downloaded.
      const runs = await fetchAllRuns(active, automation.id);
      const records = runs.map((run) =>
        toActivityLogRecord(automation, run, window.location.origin),
      );
      // The text and its MIME type are chosen together, while the file extension below is the
      // format itself.
      const [text, type] =
        format === "csv"
          ? [toActivityLogCsv(records), "text/csv;charset=utf-8"]
          : [toActivityLogJson(records), "application/json"];
      const name = `${getAutomationFileStem(automation)}.activity-log.${format}`;
      downloadBlob(new Blob([text], { type }), name);
    },
    onSuccess: (_nothing, format) =>
      trackAutomationActivityLogExported({ backendKind: active.backend.kind, format }),
    onError: (error) =>
      displayErrorToast(
        getApiErrorMessage(error, t(I18nKey.AUTOMATIONS$DETAIL$EXPORT_ACTIVITY_LOG_ERROR)),
      ),
    meta: { disableToast: true },
  });
}
