import { skipToken, useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getCloudOrganizations } from "#/api/cloud/organization-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "#/hooks/cloud/cloud-current-user-options.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** An organisation that can't be asked may allow it: the list of shared conversations will tell. */
function useSharedConversationDiscoveryEnabled(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { data, isError } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["shared-conversation-discovery", backend.id, orgId, backend.connectionRevision ?? 0],
    queryFn:
      offers(backend, "accounts") && orgId ? () => getCloudOrganizations(backend) : skipToken,
  });
  if (isError) return true;
  const organization = data?.items.find(({ id }) => id === orgId);
  return data !== undefined && organization?.enable_shared_conversation_discovery !== false;
}

/** Whether there are others in the organisation whose shared conversations the user may see. */
export function useHasSharedConversations(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { data: user } = useQuery(cloudCurrentUserOptions(backend, orgId));
  const isEnabled = useSharedConversationDiscoveryEnabled();
  const isTeam = Boolean(orgId && user?.userId && user.userId !== orgId);
  return isTeam && isEnabled;
}
