import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { CloudOrganization } from "#/api/cloud/organization-service.api.ts";
import type { OrganizationSuspension } from "#/api/cloud/organization-suspension-store.ts";
import type { CloudOrganizationsEntry } from "#/hooks/cloud/use-all-cloud-organizations.ts";

type Entry = CloudOrganizationsEntry | undefined;

function isListed(orgId: string | null, entry: Entry): boolean {
  return entry?.hasData === true && entry.orgs.some(({ id }) => id === orgId);
}

/** The organisation to work in instead of one that the cloud does not list. Undefined: none has to. */
export function findOrganizationToSelect(
  { backend, orgId }: ActiveBackend,
  entry: Entry,
): CloudOrganization["id"] | null | undefined {
  if (!offers(backend, "accounts") || !entry?.isSuccess || entry.isFetching) return undefined;
  if (isListed(orgId, entry)) return undefined;
  const { orgs, currentOrgId } = entry;
  const chosen =
    orgs.find(({ id }) => id === currentOrgId) ??
    orgs.find(({ is_personal }) => is_personal) ??
    orgs[0];
  const chosenId = chosen?.id ?? null;
  return chosenId === orgId ? undefined : chosenId;
}

/** Whether screens may show: a cloud answers nothing useful outside of an organisation. */
export function getOrganizationGateState(
  { backend, orgId }: ActiveBackend,
  entry: Entry,
  suspension: OrganizationSuspension | null,
): "open" | "waiting" | "unavailable" | "suspended" {
  if (!offers(backend, "accounts")) return "open";
  if (suspension) return "suspended";
  // A chosen organisation outlives an outage of the list, but not a refusal.
  const isUnreachable = Boolean(orgId && entry?.isError && !entry.hasData);
  if (!entry?.isAuthorizationError && (isListed(orgId, entry) || isUnreachable)) return "open";
  const isSettled = entry !== undefined && !entry.isFetching;
  return isSettled && (entry.isError || entry.orgs.length === 0) ? "unavailable" : "waiting";
}
