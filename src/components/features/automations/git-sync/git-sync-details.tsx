/*
 * Puts together the git sync page: the last error, the status card and the settings form. Both the
 * card and the form start a sync through syncNow, which triggers it and then begins an activity
 * from a given status. While that activity runs the status is polled, and useGitSyncActivity gets
 * the status prop to follow it.
 */
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useGitSyncStatus, useTriggerGitSync } from "#/hooks/automations/use-git-sync.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitSyncStatus } from "#/types/automation.ts";
import { Typography } from "#/ui/typography.tsx";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { GitSyncConfigForm } from "./git-sync-config-form.tsx";
import { GitSyncStatusCard } from "./git-sync-status-card.tsx";
import { TimeAgo } from "./time-ago.tsx";
import { useGitSyncActivity } from "./use-git-sync-activity.ts";

const RUNNING_POLL_MS = 3000;

export function GitSyncDetails({ status }: { status: GitSyncStatus }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const trigger = useTriggerGitSync();
  const { activity, begin } = useGitSyncActivity(status);
  const isRunning = activity.state === "running";
  // Called for its polling alone; the result is not used here. The interval is 3000 ms during a
  // sync and false otherwise, which turns polling off.
  useGitSyncStatus({ refetchInterval: isRunning && RUNNING_POLL_MS });

  // The status passed in is the starting point for the activity: the card gives the current one,
  // the form the one its save returned.
  async function syncNow(from: GitSyncStatus): Promise<void> {
    try {
      await trigger.mutateAsync();
      // Reached only if the trigger succeeded, so a refused sync shows a toast and never appears
      // as running.
      begin(from);
    } catch (error) {
      // A 503 gets the text for a disabled sync; other failures show the server's message or the
      // generic one.
      displayErrorToast(
        getHttpStatus(error) === 503
          ? t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_DISABLED_ERROR)
          : getApiErrorMessage(error, t(I18nKey.ERROR$GENERIC)),
      );
    }
  }

  return (
    <>
      <header className="flex flex-col gap-1">
        <Typography.PageTitle>{t(I18nKey.AUTOMATIONS$GIT_SYNC$TITLE)}</Typography.PageTitle>
        <p className="text-muted text-sm">{t(I18nKey.AUTOMATIONS$GIT_SYNC$SUBTITLE)}</p>
      </header>
      {status.last_error && (
        <ErrorAlert testId="git-sync-error" className="flex flex-col gap-2">
          <strong className="font-medium">
            {t(I18nKey.AUTOMATIONS$GIT_SYNC$LAST_ERROR_TITLE)}
          </strong>
          <bdi className="wrap-anywhere">{status.last_error}</bdi>
          {status.last_error_at && <TimeAgo time={status.last_error_at} className="text-xs" />}
        </ErrorAlert>
      )}
      <GitSyncStatusCard
        status={status}
        activity={activity}
        isSyncing={trigger.isPending || isRunning}
        onSyncNow={() => void syncNow(status)}
      />
      <GitSyncConfigForm status={status} onSyncNow={(saved) => void syncNow(saved)} />
    </>
  );
}
