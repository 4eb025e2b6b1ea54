/*
 * Reports the state of a git sync in one status region: running with its elapsed time and pending
 * count, succeeded, or failed. The idle state renders no child, which leaves the region empty. It
 * derives all of this from its props and the current time, and follows nothing itself.
 */
import { CircleCheck, RefreshCw, TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useNow } from "#/hooks/page/use-now.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import type { GitSyncActivity } from "./git-sync-activity.ts";

type GitSyncActivityRowProps = { activity: GitSyncActivity; pendingCount: number };

/** How the sync goes that the user is waiting for. */
export function GitSyncActivityRow({ activity, pendingCount }: GitSyncActivityRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // TypeScript carries this check through the constant, so startedAt, which exists only on a
  // running activity, can be read below.
  const isRunning = activity.state === "running";
  // The current time matters only for the elapsed time, so the hook is told whether a sync is
  // running. That text has aria-live off, or a screen reader could announce it again with each
  // change.
  const now = useNow(isRunning);
  return (
    // It is there from the beginning: else nobody would be told what appears in it.
    <div role="status" data-testid="git-sync-activity" className="text-sm empty:hidden">
      {isRunning && (
        <p className="text-muted flex flex-wrap items-center gap-x-3 gap-y-1">
          <span className="text-contrast flex items-center gap-2">
            <RefreshCw className="size-4 animate-spin motion-reduce:animate-none" aria-hidden />
            {t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNCING)}
          </span>
          <span aria-live="off">
            {t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_STARTED_AGO, {
              time: formatTimeDelta(activity.startedAt, now),
            })}
          </span>
          {pendingCount > 0 && (
            <span>
              {t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_PENDING_COUNT, { count: pendingCount })}
            </span>
          )}
        </p>
      )}
      {activity.state === "succeeded" && (
        <p className="text-status-success flex items-center gap-2">
          <CircleCheck className="size-4" aria-hidden />
          {t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_COMPLETED)}
        </p>
      )}
      {activity.state === "failed" && (
        <p className="text-status-error flex items-center gap-2">
          <TriangleAlert className="size-4" aria-hidden />
          {t(I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_FAILED)}
        </p>
      )}
    </div>
  );
}
