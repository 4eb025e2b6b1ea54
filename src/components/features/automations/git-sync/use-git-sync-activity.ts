import { useEffect, useState } from "react";
import type { GitSyncStatus } from "#/types/automation.ts";
import { beginActivity, endActivity, type GitSyncActivity } from "./git-sync-activity.ts";

/** After so long without a result nobody waits for it any more. */
const ACTIVITY_TIMEOUT_MS = 30_000;

/** Follows a sync through the answers about it, whoever has started it. */
export function useGitSyncActivity(status: GitSyncStatus) {
  const [activity, setActivity] = useState<GitSyncActivity>({ state: "idle" });
  const [seen, setSeen] = useState<GitSyncStatus | null>(null);

  let next = endActivity(activity, status);
  if (status !== seen) {
    setSeen(status);
    if (status.sync_in_progress && next.state !== "running") next = beginActivity(status);
  }
  if (next !== activity) setActivity(next);

  useEffect(() => {
    if (activity.state !== "running") return;
    const timer = setTimeout(() => setActivity({ state: "idle" }), ACTIVITY_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [activity]);

  return { activity, begin: (from: GitSyncStatus) => setActivity(beginActivity(from)) };
}
