/*
 * Picks the one screen that fits the state of an automation's page. Health is asked first and
 * enables the automation's query, and the returns narrow from the backend down to the single
 * automation, so each relies on the earlier ones not having applied. Each retry repeats just the
 * query that stands in the way.
 */
import { useParams } from "react-router";
import {
  AutomationsBackendUnavailable,
  AutomationsErrorState,
} from "#/components/blocks/automations/automation-notices.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useAutomation } from "#/hooks/automations/use-automation.ts";
import { useIsSameBackend } from "#/hooks/backends/use-is-same-backend.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { AutomationDetail } from "./automation-detail.tsx";
import { AutomationDetailSkeleton } from "./automation-detail-skeleton.tsx";
import { AutomationNotFound } from "./automation-not-found.tsx";

/** One automation: what starts it, what it does, and how its runs went. */
export function AutomationDetailPage() {
  const { automationId = "" } = useParams();
  const health = useAutomationHealth();
  const isHealthy = health.data?.status === "ok";
  const isSameBackend = useIsSameBackend(automationId);
  const automation = useAutomation(automationId, { enabled: isHealthy && isSameBackend });

  if (health.isPending) return <AutomationDetailSkeleton />;
  if (!isHealthy)
    return <AutomationsBackendUnavailable isWholePage onRetry={() => void health.refetch()} />;
  if (!isSameBackend || getHttpStatus(automation.error) === 404) return <AutomationNotFound />;
  // Data is checked before the pending and error cases, so a failed refetch keeps what was loaded,
  // unless it was a 404. The key remounts the detail for another id, which resets its open dialog
  // and the runs' limit.
  if (automation.data) return <AutomationDetail key={automationId} automation={automation.data} />;
  if (automation.isPending) return <AutomationDetailSkeleton />;
  return <AutomationsErrorState isWholePage onRetry={() => void automation.refetch()} />;
}
