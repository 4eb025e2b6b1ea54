/*
 * Checks the order, labels and groups of the options built from backends, and that option values
 * can be read back into ids.
 */
import { expect, test } from "vitest";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { buildBackendOptions, parseBackendOptionValue } from "./backend-options.tsx";

const local: Backend = { id: "l", name: "Local", host: "http://l", apiKey: "k", kind: "local" };
const prod: Backend = { ...local, id: "p", name: "Prod", kind: "cloud" };
const orgs = [
  { id: "o1", name: "A", is_personal: false },
  { id: "me", name: "me's org", is_personal: true },
];

/**
 * Keeps the four compared fields and drops the `prefix` element. The empty last argument means
 * that no backend has a known health.
 */
function list(backends: Backend[], organizations: Parameters<typeof buildBackendOptions>[2]) {
  const users = { p: { userId: "me" } };
  return buildBackendOptions(backends, "Personal", organizations, users, {}).map(
    ({ value, label, group, groupLabel }) => [value, label, group, groupLabel],
  );
}

test("lists agent servers, then the organisations of each cloud that has told them", () => {
  // The cloud is passed first, yet the local backend comes out first.
  expect(list([prod, local], { p: { orgs } })).toEqual([
    ["l", "Local", undefined, undefined],
    ["p::o1", "Prod – A", "Prod", "A"],
    ["p::me", "Prod – Personal", "Prod", "Personal"],
  ]);
  // With a single backend the labels need no cloud name and no group.
  expect(list([prod], { p: { orgs } }).map(([, ...labels]) => labels)).toEqual([
    ["A", undefined, undefined],
    ["Personal", undefined, undefined],
  ]);
  // A cloud without organisations remains one option with its bare id.
  expect(list([prod, local], { p: { orgs: [] } })[1]?.slice(0, 2)).toEqual(["p", "Prod"]);
  expect(["l", "p::o1"].map(parseBackendOptionValue)).toEqual([
    { backendId: "l", orgId: null },
    { backendId: "p", orgId: "o1" },
  ]);
});
