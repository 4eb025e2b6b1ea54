// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useAllCloudOrganizations } from "./use-all-cloud-organizations.ts";
import { useBackendSyncedLabel } from "./use-backend-synced-label.ts";
import { useCloudCurrentUserId } from "./use-cloud-current-user-id.ts";

afterEach(cleanup);

/**
 * The provider needs these callbacks; here they do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("every cloud tells its organisations and its user, as far as its key reaches", async () => {
  const { backend, setState, getRequests } = await openTestCloud({ orgId: "org-2" });
  await setState({
    organizations: [
      { id: "org-0", name: "Hidden", is_personal: false, is_visible: false },
      { id: "org-1", name: "Mine", is_personal: true },
      { id: "org-2", name: "Team", is_personal: false },
    ],
  });
  // Both copies reach the same test cloud and differ from the first backend only in id and key, so
  // different answers come from what each key may see.
  setRegisteredBackends((backends) => [
    ...backends,
    { ...backend, id: "bound", apiKey: "personal" },
    { ...backend, id: "revoked", apiKey: "revoked" },
  ]);

  const queryClient = new QueryClient();
  const { result } = renderHook(
    () => ({
      organizations: useAllCloudOrganizations(),
      users: useCloudCurrentUserId(),
      label: useBackendSyncedLabel(),
    }),
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>
          <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  // The user's id equals that of the personal organisation, which is what the label compares.
  const known = { isLoading: false, userId: "org-1" };
  const showsUsers = (users: typeof result.current.users) =>
    vi.waitFor(() => expect(result.current.users).toEqual(users));
  // "revoked" is absent: after an authorisation error there is no organisation to ask in, so no
  // user query is made for it.
  await showsUsers({ cloud: known, bound: known });

  const listed = Object.entries(result.current.organizations).map(([id, entry]) => [
    id,
    entry.orgs.map((organization) => organization.id),
    entry.isAuthorizationError,
  ]);
  // The hidden org-0 is missing everywhere, and the key of "bound" reaches only org-1. The revoked
  // key still gets an entry, empty and marked as turned away.
  expect(listed).toEqual([
    ["cloud", ["org-1", "org-2"], false],
    ["bound", ["org-1"], false],
    ["revoked", [], true],
  ]);
  // "cloud" is asked in its selected org-2 and "bound" in its first organisation, org-1. The label
  // reads the same users through the same query keys, so it adds no requests. Sorting makes the
  // check independent of which request arrives first.
  const memberships = (await getRequests()).filter(({ path }) => path.endsWith("/me"));
  expect(memberships.map(({ path }) => path).toSorted()).toEqual([
    "/api/organizations/org-1/me",
    "/api/organizations/org-2/me",
  ]);

  const { name } = backend;
  expect(result.current.label).toBe(`${name} – Team`);
  // Now the selected organisation has the user's own id, so the label turns to the translation,
  // which shows here as its bare key.
  act(() => setActiveBackendSelection({ backendId: "cloud", orgId: "org-1" }));
  await vi.waitFor(() => expect(result.current.label).toBe(`${name} – BACKEND$PERSONAL_WORKSPACE`));
  // A selected id that isn't listed doesn't fall back to the first organisation: "cloud" drops out
  // of the users and the label keeps only the backend's name.
  act(() => setActiveBackendSelection({ backendId: "cloud", orgId: "gone" }));
  await showsUsers({ bound: known });
  expect(result.current.label).toBe(name);
});
