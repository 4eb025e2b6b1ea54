/*
 * Starts two separate test services, offers both as local backends and selects the first. Each
 * result carries `open`, with which a test can switch to that backend later.
 */
import { onTestFinished } from "vitest";
import { openTestService } from "../../../platform/automation-backend/src/open-test-service.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";

async function openBackend(id: string) {
  const service = await openTestService({ STAND_IN_CONTROL: "1" });
  const backend = { id, name: id, host: service.address, apiKey: "", kind: "local" } as const;
  const open = () => setActiveBackendSelection({ backendId: id, orgId: null });
  return { ...service, backend, open };
}

/** Two backends with automations, of which the first is the active one. */
export async function openTestAutomations() {
  const first = await openBackend("first");
  const second = await openBackend("second");
  setRegisteredBackends(() => [first.backend, second.backend]);
  // The registered list outlives a test, so it is emptied at the end; this also means the function
  // must be called while a test runs.
  onTestFinished(() => setRegisteredBackends(() => []));
  first.open();
  return { first, second };
}
