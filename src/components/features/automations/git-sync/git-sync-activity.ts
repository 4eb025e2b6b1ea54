import type { GitSyncStatus } from "#/types/automation.ts";

/** A sync as the page has followed it. */
export type GitSyncActivity =
  | { state: "idle" | "succeeded" | "failed" }
  | {
      state: "running";
      startedAt: string;
      /** How the status was when it began: what is new afterwards is its result. */
      lastSyncedAt: string | null;
      lastErrorAt: string | null;
    };

export const beginActivity = (status: GitSyncStatus): GitSyncActivity => ({
  state: "running",
  startedAt: status.sync_started_at ?? new Date().toISOString(),
  lastSyncedAt: status.last_synced_at,
  lastErrorAt: status.last_error_at,
});

/** The same activity, unless the status tells its result. */
export function endActivity(
  activity: GitSyncActivity,
  { last_error_at, last_synced_at }: GitSyncStatus,
): GitSyncActivity {
  if (activity.state !== "running") return activity;
  if (last_error_at && last_error_at !== activity.lastErrorAt) return { state: "failed" };
  if (last_synced_at && last_synced_at !== activity.lastSyncedAt) return { state: "succeeded" };
  return activity;
}
