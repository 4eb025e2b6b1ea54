/*
 * Checks the order, the group names and the search of the workspace options, through the label
 * that a screen reader would get.
 */
import { expect, test } from "vitest";
import { listWorkspaceOptions } from "./list-workspace-options.ts";

const make = (path: string, parentPath?: string) => ({
  id: path,
  name: path.split("/").at(-1) ?? "",
  path,
  ...(parentPath && { parentPath }),
});
const workspaces = [
  make("/alone"),
  make("/b/one", "/b"),
  make("/a/two", "/a"),
  make("/b/Three", "/b"),
];
/**
 * Only /a is known here, so /b has to take its group name from its path.
 */
const parents = [{ id: "/a", name: "Work", path: "/a" }];

const list = (query: string, among = workspaces) =>
  listWorkspaceOptions(among, parents, query, "Other").map(
    ({ label, ariaLabel = label }) => ariaLabel,
  );

// Groups follow their first member, so b precedes Work. A single group shows no name.
test("folders stand with their parents, those without one last", () => {
  expect(list("")).toEqual(["b, one", "b, Three", "Work, two", "Other, alone"]);
  expect(list("", [make("/alone"), make("/other")])).toEqual(["alone", "other"]);
});

// The text "/a" is found in the paths /a/two and /alone.
test("a text is looked for in names and paths", () => {
  expect(list(" THREE ")).toEqual(["Three"]);
  expect(list("/a")).toEqual(["Work, two", "Other, alone"]);
});
