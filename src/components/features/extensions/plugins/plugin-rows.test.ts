/*
 * Checks how the three lists of plugins are merged into rows, and how the rows are filtered. All
 * tests read the same rows, built once from names that overlap on purpose, so a change to this
 * data affects each of them.
 */
import { expect, test } from "vitest";
import { buildPluginRows, filterPluginRows } from "./plugin-rows.ts";

const entry = { description: "", source: "github:acme/all", installed: false };
const rows = buildPluginRows({
  catalog: [
    { ...entry, name: "zebra" },
    { ...entry, name: "lint", description: "Checks", repo_path: "lint", path: "/c", files: ["c"] },
    { ...entry, name: "notes", repo_path: "notes", path: "/c", files: ["c"] },
  ],
  installed: [
    { name: "notes", enabled: true, source: "/home/me/notes", install_path: "/i", files: ["i"] },
    { name: "lint", enabled: false, description: "Says otherwise", version: "2" },
  ],
  local: [
    { name: "own", path: "/o" },
    { name: "zebra", path: "/o" },
  ],
});
/**
 * Gives undefined for an unknown name, on which toMatchObject fails.
 */
const named = (name: string) => rows.find((row) => row.name === name);

// Zebra is both in the catalogue and local, and the catalogue wins. Within a status the names
// decide the order.
test("each plugin is listed once: installed ones first, then the user's own", () => {
  expect(rows.map(({ name, status }) => [name, status])).toEqual([
    ["lint", "installed"],
    ["notes", "installed"],
    ["own", "local"],
    ["zebra", "available"],
  ]);
});

test("the catalogue completes an installed plugin, but never mixes two sources or folders", () => {
  expect(named("lint")).toMatchObject({
    enabled: false,
    description: "Checks",
    version: "2",
    source: "github:acme/all",
    repo_path: "lint",
    path: "/c",
    files: ["c"],
  });
  // This installed copy has its own source, so the catalogue's folder must not survive beside it.
  expect(named("notes")).toMatchObject({ source: "/home/me/notes", path: "/i", files: ["i"] });
  expect(named("notes")?.repo_path).toBeUndefined();
});

// A blank query matches everything. "ACME" is found in the source regardless of case, which leaves
// out notes with its own source.
test.each([
  ["all", " ", ["lint", "notes", "own", "zebra"]],
  ["all", "ACME", ["lint", "zebra"]],
  ["installed", "", ["lint", "notes"]],
  ["available", "", ["zebra"]],
  ["local", "lint", []],
] as const)("%s plugins that match %j", (status, query, names) => {
  expect(filterPluginRows(rows, status, query).map(({ name }) => name)).toEqual(names);
});
