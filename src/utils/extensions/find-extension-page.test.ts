/*
 * Checks that an address leads to the page with the longest matching path, among the pages of the
 * named app only.
 */
import { expect, test } from "vitest";
import type { RegisteredExtensionPage } from "#/types/tavrel-extension-context.ts";
import { findExtensionPage } from "./find-extension-page.ts";

const page = (name: string, path: string): RegisteredExtensionPage => ({
  extension: {
    name,
    version: "1",
    installed_at: "",
    manifest: { schema_version: 1, name, version: "1", entrypoint: "", contributes: { pages: [] } },
  },
  contribution: { id: path, title: path, path },
  mount() {},
  href: "",
});
/**
 * For docs/api/x both pages of guide match, and docs/api wins although it comes second. The exact
 * match belongs to another app. The path docs/apix falls back to docs, because a path has to end
 * at a slash.
 */
const pages = [page("guide", "docs"), page("guide", "docs/api"), page("other", "docs/api/x")];

test.each([
  ["docs/api/x", "docs/api"],
  ["docs/apix", "docs"],
  ["doc", undefined],
])("%s leads to the page %s", (rest, path) => {
  expect(findExtensionPage(pages, "guide", rest)?.contribution.path).toBe(path);
});
