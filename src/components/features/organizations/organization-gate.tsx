import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import {
  getOrganizationSuspension,
  subscribeOrganizationSuspensions,
} from "#/api/cloud/organization-suspension-store.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import {
  type CloudOrganizationsEntry,
  useAllCloudOrganizations,
} from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { findOrganizationToSelect, getOrganizationGateState } from "./organization-gate-state.ts";

const OrganizationSuspendedScreen = createLaterComponent(
  async () => (await import("./organization-suspended-screen.tsx")).OrganizationSuspendedScreen,
);
const OrganizationsUnavailableScreen = createLaterComponent(
  async () =>
    (await import("./organizations-unavailable-screen.tsx")).OrganizationsUnavailableScreen,
);

const PATIENCE_MS = 10_000;

/** Sees to it that the user of a cloud works in one of its organisations. */
function useOrganizationSelection() {
  const { active, setActive } = useActiveBackendContext();
  const { backend } = active;
  const entry = useAllCloudOrganizations()[backend.id];
  const idToSelect = findOrganizationToSelect(active, entry);
  useEffect(() => {
    if (idToSelect !== undefined) setActive(backend.id, idToSelect);
  }, [backend.id, idToSelect, setActive]);
  return { active, entry };
}

/** For screens that can't wait for it, since they help with the connection. */
export function OrganizationSelection() {
  useOrganizationSelection();
  return null;
}

/** Lets screens show once the active cloud has an organisation to show them for. */
export function OrganizationGate({ children }: { children: ReactNode }) {
  const { active, entry } = useOrganizationSelection();
  const { backend, orgId } = active;
  const getSuspension = () => getOrganizationSuspension(backend.id, orgId);
  const suspension = useSyncExternalStore(
    subscribeOrganizationSuspensions,
    getSuspension,
    getSuspension,
  );

  const state = getOrganizationGateState(active, entry, suspension);
  if (state === "open") return children;
  if (state === "suspended" && suspension) {
    return <OrganizationSuspendedScreen entry={entry} suspension={suspension} />;
  }
  if (state === "unavailable" && entry) return <OrganizationsUnavailableScreen entry={entry} />;
  return <Waiting entry={entry} />;
}

/** A cloud may leave the question open for minutes: until it answers, the user can go elsewhere. */
function Waiting({ entry }: { entry: CloudOrganizationsEntry | undefined }) {
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLong(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  if (isLong && entry) return <OrganizationsUnavailableScreen entry={entry} />;
  return (
    <div className="flex h-full items-center justify-center">
      <LoadingSpinner size="large" />
    </div>
  );
}
