/*
 * Allows changes to apps on backends without accounts, and elsewhere only with the
 * "manage_super_admins" permission.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "#/hooks/cloud/cloud-current-user-options.ts";

/** Whether the user may install and uninstall apps, which an organisation shares. */
export function useCanManageTavrelExtensions(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { data: membership } = useQuery(cloudCurrentUserOptions(backend, orgId));
  if (!offers(backend, "accounts")) return true;
  // While the membership is loading or could not be read, the answer is no.
  return membership?.permissions?.includes("manage_super_admins") ?? false;
}
