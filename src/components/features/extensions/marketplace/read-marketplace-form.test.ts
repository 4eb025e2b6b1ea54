/*
 * Checks how the typed fields become a request: trimming, nulls for blanks, and the splitting of a
 * folder page's address.
 */
import { expect, test } from "vitest";
import { readMarketplaceForm } from "./read-marketplace-form.ts";

const PAGE = "https://git.example/acme/tools/tree/dev/market";

// The last two rows differ only in the typed ref: "main" wins over the "dev" of the address, while
// the folder "market" is still taken from it.
test.each<[object, object]>([
  [{ source: " /srv/market " }, { source: "/srv/market", ref: null, repo_path: null }],
  [
    { source: "git@host:a", name: " a ", ref: " v1 ", tokenSecret: " KEY " },
    { source: "git@host:a", name: "a", ref: "v1", repo_path: null, token_secret: "KEY" },
  ],
  [{ source: PAGE }, { source: "https://git.example/acme/tools", ref: "dev", repo_path: "market" }],
  [
    { source: PAGE, ref: "main" },
    { source: "https://git.example/acme/tools", ref: "main", repo_path: "market" },
  ],
])("reads %j", (fields, request) => {
  // Each row names only the fields that matter to it.
  const empty = { source: "", name: "", ref: "", tokenSecret: "" };
  expect(readMarketplaceForm({ ...empty, ...fields })).toEqual({ token_secret: null, ...request });
});
