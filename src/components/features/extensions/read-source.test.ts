/*
 * Checks how the trimmed form fields combine with what the address of a folder's page already
 * tells, and that a field which is filled in wins over the address.
 */
import { expect, test } from "vitest";
import { readSource } from "./read-source.ts";

const PAGE = "https://git.example/acme/tools/tree/dev/market";
const REPOSITORY = "https://git.example/acme/tools";

test.each<[object, object]>([
  [{ source: " /srv/market " }, { source: "/srv/market", ref: null, repo_path: null }],
  [
    { source: "git@host:a", ref: " v1 " },
    { source: "git@host:a", ref: "v1", repo_path: null },
  ],
  [{ source: PAGE }, { source: REPOSITORY, ref: "dev", repo_path: "market" }],
  [
    { source: PAGE, ref: "main", "repo-path": "apps " },
    { source: REPOSITORY, ref: "main", repo_path: "apps" },
  ],
])("reads %j", (fields, source) => {
  // The blanks stand for untouched fields, and each case overrides just those that it names.
  expect(readSource({ source: "", ref: "", "repo-path": "", ...fields })).toEqual(source);
});
