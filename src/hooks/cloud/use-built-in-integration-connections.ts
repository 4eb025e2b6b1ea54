/*
 * Runs two independent status queries against the active backend and reduces each to a boolean. A
 * query runs only on a cloud and only if the caller enables that service; the keys carry the
 * backend's id and connection revision, so another connection gets its own answer.
 */
import { useQuery } from "@tanstack/react-query";
import {
  fetchCloudJiraLinkStatus,
  fetchCloudSlackStatus,
} from "#/api/cloud/integrations-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** Which of these services the user has connected to the active cloud. */
export function useBuiltInIntegrationConnections({
  isSlackEnabled,
  isJiraEnabled,
}: {
  isSlackEnabled: boolean;
  isJiraEnabled: boolean;
}) {
  const { id, kind, connectionRevision = 0 } = useActiveBackend().backend;
  const isCloud = kind === "cloud";
  const slack = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-slack-status", id, connectionRevision],
    queryFn: fetchCloudSlackStatus,
    enabled: isCloud && isSlackEnabled,
  });
  const jira = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-jira-link", id, connectionRevision],
    queryFn: fetchCloudJiraLinkStatus,
    enabled: isCloud && isJiraEnabled,
  });
  // Comparing with true makes a missing answer, whether idle, loading or failed, count as not
  // connected.
  return { isSlackConnected: slack.data === true, isJiraConnected: jira.data === true };
}
