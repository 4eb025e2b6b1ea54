import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "#/hooks/cloud/cloud-current-user-options.ts";
import { useCloudCurrentUserId } from "#/hooks/cloud/use-cloud-current-user-id.ts";
import type { Automation } from "#/types/automation.ts";
import { isDraftAutomation } from "#/utils/automations/automation-state.ts";
import { isTransientRequestError } from "#/utils/errors/transient-error-retry.ts";

export type AutomationPermissions = {
  canView: boolean;
  canManage: boolean;
  userId: string | null;
  isLoading: boolean;
  /** Nobody knows: the cloud that would tell doesn't answer. */
  isUnknown: boolean;
  checkAgain: () => void;
};

/** What the user may do with the automations of the active organisation. */
export function useAutomationPermissions(): AutomationPermissions {
  const { backend, orgId } = useActiveBackend();
  const {
    data: membership,
    isLoading,
    error,
    refetch,
  } = useQuery(cloudCurrentUserOptions(backend, orgId));
  const isUnknown = !membership && isTransientRequestError(error);
  const state = { isLoading, isUnknown, checkAgain: () => void refetch() };
  if (!offers(backend, "accounts")) {
    return { canView: true, canManage: true, userId: null, ...state };
  }
  if (!membership) return { canView: false, canManage: false, userId: null, ...state };
  const { permissions, role } = membership;
  const canManage = permissions
    ? permissions.includes("manage_automations")
    : role === "owner" || role === "admin";
  const canView = permissions
    ? permissions.includes("view_automations")
    : canManage || role === "member";
  return { canView, canManage, userId: membership.userId || null, ...state };
}

/** Nobody owns what runs as a service account. */
export function useIsAutomationOwner({ run_as_kind, user_id }: Automation): boolean {
  const { backend } = useActiveBackend();
  const userId = useCloudCurrentUserId()[backend.id]?.userId;
  if (!offers(backend, "accounts")) return true;
  return run_as_kind !== "service" && Boolean(userId) && userId === user_id;
}

/** Null where "my automations" would be all of them: on an agent server, and in one's own workspace. */
export function useCurrentAutomationUserId(): string | null {
  const { backend, orgId } = useActiveBackend();
  const userId = useCloudCurrentUserId()[backend.id]?.userId;
  return offers(backend, "accounts") && userId && userId !== orgId ? userId : null;
}

/** What the user may do with one automation. */
export function useAutomationEditPermissions(automation: Automation) {
  const { canManage: canManageAll } = useAutomationPermissions();
  const isOwner = useIsAutomationOwner(automation);
  const canManage = canManageAll || isOwner;
  return { canManage, canEdit: canManage, canToggle: canManage && !isDraftAutomation(automation) };
}
