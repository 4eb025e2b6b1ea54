/*
 * Pins down, as tables of cases, which organisation gets selected and whether the gate lets
 * screens show. Both functions are pure, so each row gives a backend with an organisation id and a
 * list entry, and the expected answer. The entries are variations of one settled, successful list.
 */
import { expect, test } from "vitest";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { CloudOrganizationsEntry } from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { findOrganizationToSelect, getOrganizationGateState } from "./organization-gate-state.ts";

const backend = {
  id: "b",
  name: "Cloud",
  host: "https://cloud",
  apiKey: "k",
  kind: "cloud",
} as const;
const first = { id: "first", name: "First", is_personal: false };
const personal = { id: "personal", name: "Me", is_personal: true };
const current = { id: "current", name: "Now", is_personal: false };

/**
 * Without arguments this is a finished list of three organisations with "current" as the cloud's
 * own choice. A row overrides only what it is about.
 */
function entryWith(fields: Partial<CloudOrganizationsEntry>): CloudOrganizationsEntry {
  return {
    backend,
    isLoading: false,
    isSuccess: true,
    isFetching: false,
    isError: false,
    isAuthorizationError: false,
    hasData: true,
    refetch: async () => {},
    orgs: [first, personal, current],
    currentOrgId: "current",
    ...fields,
  };
}

const loading = entryWith({ isSuccess: false, isFetching: true, hasData: false, orgs: [] });
const failed = entryWith({ isSuccess: false, isError: true, hasData: false, orgs: [] });
/**
 * Differs from `failed` in one flag, which turns an "open" gate for "first" into an "unavailable"
 * one.
 */
const refused = { ...failed, isAuthorizationError: true };

// The order of preference is the cloud's current organisation, a personal one, then the first. In
// the third row "gone" isn't listed and none is personal, so "first" wins. With an empty list,
// "gone" gives null, but null gives undefined, as nothing would change.
test.each<
  [orgId: string | null, entry: CloudOrganizationsEntry, selected: string | null | undefined]
>([
  [null, entryWith({}), "current"],
  [null, entryWith({ currentOrgId: null }), "personal"],
  [null, entryWith({ currentOrgId: "gone", orgs: [first] }), "first"],
  ["gone", entryWith({ orgs: [] }), null],
  ["first", entryWith({}), undefined],
  [null, entryWith({ orgs: [] }), undefined],
  ["gone", entryWith({ isFetching: true }), undefined],
  ["gone", failed, undefined],
])("case %#: in place of %j another organisation is selected only when it must be", (...row) => {
  const [orgId, entry, selected] = row;
  // `toBe` tells null, which clears the selection, from undefined, which leaves it alone.
  expect(findOrganizationToSelect({ backend, orgId }, entry)).toBe(selected);
});

const cloud = (orgId: string | null): ActiveBackend => ({ backend, orgId });
const local: ActiveBackend = { backend: { ...backend, kind: "local" }, orgId: null };

// The first column is the expected state, and the rest are the function's own parameters, so a
// change to its signature shows up here as a type error.
test.each<[string, ...Parameters<typeof getOrganizationGateState>]>([
  ["open", local, undefined, "organization"],
  ["open", cloud("first"), entryWith({}), null],
  ["open", cloud("first"), failed, null],
  ["waiting", cloud(null), undefined, null],
  ["waiting", cloud("first"), loading, null],
  ["waiting", cloud("gone"), entryWith({}), null],
  ["unavailable", cloud(null), failed, null],
  ["unavailable", cloud("first"), refused, null],
  ["unavailable", cloud("first"), entryWith({ isError: true, isAuthorizationError: true }), null],
  ["unavailable", cloud(null), entryWith({ orgs: [] }), null],
  ["suspended", cloud("first"), refused, "membership"],
])("case %#: the gate is %s", (state, ...input) => {
  expect(getOrganizationGateState(...input)).toBe(state);
});
