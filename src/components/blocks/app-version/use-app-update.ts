import { compareAgentServerVersions } from "#/api/agent-server-compatibility/agent-server-version.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { AGENT_TAVREL_CLIENT_VERSION } from "#/api/client-source.ts";
import { useLatestAppVersion } from "#/hooks/backends/use-latest-app-version.ts";

/** "unknown" when there was no answer, or none that can be compared. */
export type AppUpdateStatus = "available" | "up-to-date" | "unknown";

export type AppUpdate = {
  status: AppUpdateStatus;
  installedVersion: string;
  latestVersion: string | null;
  isChecking: boolean;
  check: () => void;
};

export function getAppUpdateStatus(
  installed: string,
  latest: string | null,
  hasFailed = false,
): AppUpdateStatus {
  const comparison = latest === null ? null : compareAgentServerVersions(latest, installed);
  if (comparison === 1) return "available";
  // After a check that failed, an earlier answer proves a release that is newer, but not that none is.
  return comparison === null || hasFailed ? "unknown" : "up-to-date";
}

/** Null on a page of a cloud, which updates the app itself. */
export function useAppUpdate(): AppUpdate | null {
  const isOwnInstallation = getLockedCloudHost() === null;
  const query = useLatestAppVersion({ enabled: isOwnInstallation });
  if (!isOwnInstallation) return null;
  const latestVersion = query.data ?? null;
  return {
    status: getAppUpdateStatus(AGENT_TAVREL_CLIENT_VERSION, latestVersion, query.isError),
    installedVersion: AGENT_TAVREL_CLIENT_VERSION,
    latestVersion,
    isChecking: query.isFetching,
    check: () => void query.refetch(),
  };
}
