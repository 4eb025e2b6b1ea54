/*
 * Decides from the membership in the active organisation whether shared profiles may be edited,
 * and refuses until that membership is known.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "./cloud-current-user-options.ts";

/** Whether the user may change the LLM and agent profiles, which an organisation shares. */
export function useCanManageOrgProfiles(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { data: membership } = useQuery(cloudCurrentUserOptions(backend, orgId));
  // Has to come before the check below: without accounts the query stays idle and membership would
  // be missing for good.
  if (!offers(backend, "accounts")) return true;
  if (!membership) return false;
  const { permissions, role } = membership;
  // The role counts only when the cloud sends no permissions; an empty list still refuses, even
  // for an owner.
  return permissions
    ? permissions.includes("edit_org_settings")
    : role === "owner" || role === "admin";
}
