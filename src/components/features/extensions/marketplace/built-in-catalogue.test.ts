/*
 * Checks the built-in catalogue against the data of the real extension packages, so a changed
 * package can make these expectations fail without any change in the page.
 */
import { PLUGINS_MARKETPLACE } from "@velquin/extensions/marketplace";
import { expect, test } from "vitest";
import { BUILT_IN_CATALOGUE } from "./built-in-catalogue.ts";

const find = (id: string) =>
  BUILT_IN_CATALOGUE.find((entry) => entry.id === `${id}@velquin-extensions`);

test("names what comes with the page, and where it can be installed from", () => {
  const kinds = new Set(BUILT_IN_CATALOGUE.map(({ kind }) => kind));
  // A Set keeps the order of first appearance, so this holds both the kinds and the order in which
  // their lists are joined.
  expect([...kinds]).toEqual(["mcp", "skill", "plugin", "app", "automation"]);
  expect(new Set(BUILT_IN_CATALOGUE.map(({ id }) => id)).size).toBe(BUILT_IN_CATALOGUE.length);

  const source = { source: "github:Velquin/extensions", ref: null };
  expect(find("skill:house-style")?.install_source).toEqual({
    ...source,
    repo_path: "skills/house-style",
  });
  expect(find("plugin:release-notes")).toMatchObject({
    tags: ["writing", "changelog", "git"],
    runs_code: true,
    install_source: { ...source, repo_path: "plugins/release-notes" },
  });
  expect(find("mcp:github")?.runs_code).toBe(true);

  // Expecting exactly one undefined means that the marketplace has one such plugin, and that the
  // catalogue leaves it out.
  const elsewhere = PLUGINS_MARKETPLACE.plugins.filter((entry) => !entry.source.startsWith("./"));
  expect(elsewhere.map(({ name }) => find(`plugin:${name}`))).toEqual([undefined]);
});
