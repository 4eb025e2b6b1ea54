import { createStore } from "zustand/vanilla";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

export type OrganizationSuspension = "organization" | "membership";

const SUSPENSION_DETAILS: ReadonlyMap<unknown, OrganizationSuspension> = new Map([
  ["Organization is suspended", "organization"],
  ["User membership is suspended", "membership"],
]);

/** Remembered until the page is loaded again, even when the cloud lets the user back in. */
const store = createStore((): ReadonlyMap<string, OrganizationSuspension> => new Map());

const keyOf = (backendId: string, orgId: string) => `${backendId}:${orgId}`;

export function getOrganizationSuspension(
  backendId: string,
  orgId: string | null,
): OrganizationSuspension | null {
  return (orgId && store.getState().get(keyOf(backendId, orgId))) || null;
}

export function subscribeOrganizationSuspensions(listener: () => void): () => void {
  return store.subscribe(() => listener());
}

/** Takes note when the error is a cloud's refusal for a suspension; any other error is nothing to it. */
export function recordOrganizationSuspension(
  backendId: string,
  orgId: string | null,
  error: unknown,
): void {
  if (!orgId || !isSdkHttpStatusError(error, 403)) return;
  const { detail } = Object(error.response) as { detail?: unknown };
  const suspension = SUSPENSION_DETAILS.get(detail);
  if (!suspension || suspension === getOrganizationSuspension(backendId, orgId)) return;
  store.setState(new Map(store.getState()).set(keyOf(backendId, orgId), suspension), true);
}
