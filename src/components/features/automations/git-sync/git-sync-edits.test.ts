import { expect, test } from "vitest";
import type { GitSyncStatus } from "#/types/automation.ts";
import {
  buildGitSyncChange,
  type GitSyncEdits,
  NO_EDITS,
  readShownTexts,
} from "./git-sync-edits.ts";

const STATUS: GitSyncStatus = {
  enabled: true,
  encryption_enabled: false,
  repo_url: "https://me:token@git.example/org/repo.git",
  branch: "main",
  path: "automations",
  interval_seconds: 300,
  dirty_count: 0,
  last_synced_commit: null,
  last_synced_at: null,
  last_error: null,
  last_error_at: null,
};

test.each<[string, Partial<GitSyncEdits>, object]>([
  ["nothing", {}, {}],
  [
    "what was typed and taken back",
    {
      enabled: true,
      texts: { repo_url: "https://git.example/org/repo.git ", interval_seconds: "300" },
      token: { text: " ", isCleared: false },
    },
    {},
  ],
  ["an emptied interval", { texts: { interval_seconds: "" } }, { interval_seconds: 0 }],
  [
    "emptied texts",
    { texts: { repo_url: "", author_name: "" } },
    { repo_url: null, author_name: null },
  ],
  [
    "secrets",
    {
      token: { text: "", isCleared: true },
      encryption_key: { text: " horse ", isCleared: false },
    },
    { token: null, encryption_key: "horse" },
  ],
])("%s", (_name, edits, expected) => {
  const change = buildGitSyncChange({ ...NO_EDITS, ...edits }, readShownTexts(STATUS), STATUS);
  expect(change).toEqual(expected);
});

test("a first repository is synced unless the user has said no", () => {
  const unset = { ...STATUS, enabled: false, repo_url: null };
  const texts = { repo_url: "/backup.git" };
  const build = (edits: Partial<GitSyncEdits>) =>
    buildGitSyncChange({ ...NO_EDITS, texts, ...edits }, readShownTexts(unset), unset);
  expect(build({})).toEqual(texts);
  expect(build({ enabled: false })).toEqual({ ...texts, enabled: false });
});
