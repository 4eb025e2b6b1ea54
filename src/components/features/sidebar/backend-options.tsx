/*
 * Turns backends into dropdown options and packs the chosen place into each option's value. Local
 * backends come first, then the clouds, each spread into its organisations. The two functions for
 * values are a pair: what one joins, the other splits once an option is chosen.
 */
import type { Backend } from "#/api/backend-registry/backend.ts";
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import {
  type CurrentUsersByBackend,
  labelOrganizations,
  type OrganizationsByBackend,
} from "#/components/blocks/backends/organization-labels.ts";
import type { DropdownOption } from "#/components/shared/dropdown/dropdown-options-menu.tsx";

const BACKEND_OPTION_SEPARATOR = "::";

/** Names a place to work in: a backend, and on a cloud one of its organisations. */
export function toBackendOptionValue(backendId: string, orgId?: string | null): string {
  // "p" and "o1" give "p::o1". A null, missing or empty organisation gives just "p".
  return orgId ? backendId + BACKEND_OPTION_SEPARATOR + orgId : backendId;
}

export function parseBackendOptionValue(value: string): {
  backendId: string;
  orgId: string | null;
} {
  // Just the first two pieces count, so neither id may contain the separator: "a::b::c" would be
  // read as backend "a" and organisation "b".
  const [backendId = "", orgId] = value.split(BACKEND_OPTION_SEPARATOR);
  return { backendId, orgId: orgId || null };
}

/** The places that the user can go to. One that doesn't answer is among them: it may be back. */
export function buildBackendOptions(
  backends: Backend[],
  personalWorkspace: string,
  organizations: OrganizationsByBackend,
  currentUsers: CurrentUsersByBackend,
  health: Partial<Record<string, { isConnected: boolean | null }>>,
): DropdownOption[] {
  const describe = ({ id, name }: Backend): DropdownOption => ({
    value: id,
    label: name,
    prefix: <BackendStatusDot isConnected={health[id]?.isConnected} />,
  });

  function describeCloud(backend: Backend): DropdownOption[] {
    const labelled = labelOrganizations(backend, organizations, currentUsers, personalWorkspace);
    const whole = describe(backend);
    // Without organisations to list, the cloud itself stays selectable under its bare id.
    if (labelled.length === 0) return [whole];
    return labelled.map(({ id, label }) => {
      // Spreading `whole` gives each organisation the status dot of its cloud.
      const option = { ...whole, value: toBackendOptionValue(backend.id, id), label };
      // An only backend needs no telling apart, so the label stays "A". Beside others it becomes
      // "Prod – A" in the group "Prod", with "A" as the label within it.
      if (backends.length === 1) return option;
      const { name } = backend;
      return { ...option, label: `${name} – ${label}`, group: name, groupLabel: label };
    });
  }

  const locals = backends.filter(({ kind }) => kind === "local");
  const clouds = backends.filter(({ kind }) => kind === "cloud");
  return [...locals.map(describe), ...clouds.flatMap(describeCloud)];
}
