import type { GitSyncChange, GitSyncStatus } from "#/types/automation.ts";
import { redactRepositoryUrl } from "./repository-address.ts";

/** What a text field held when the form was drawn. */
export const readShownTexts = (status: GitSyncStatus) => ({
  interval_seconds: String(status.interval_seconds),
  repo_url: redactRepositoryUrl(status.repo_url ?? ""),
  branch: status.branch ?? "",
  path: status.path ?? "",
});
type ShownTexts = ReturnType<typeof readShownTexts>;

/** What the user has changed in the form, and not saved yet. */
export type GitSyncEdits = {
  enabled?: boolean;
  keep_activation_local?: boolean;
  /** As they are typed. */
  texts: Partial<ShownTexts & { author_name: string; author_email: string }>;
  token: SecretEdit;
  encryption_key: SecretEdit;
};

export type SecretEdit = { text: string; isCleared: boolean };

const NO_SECRET: SecretEdit = { text: "", isCleared: false };
export const NO_EDITS: GitSyncEdits = { texts: {}, token: NO_SECRET, encryption_key: NO_SECRET };

/** Whether it syncs after a save that says nothing about it: the first repository turns it on. */
export const isSyncOnByDefault = ({ texts }: GitSyncEdits, status: GitSyncStatus): boolean =>
  status.enabled || (!status.repo_url && Boolean(texts.repo_url?.trim()));

/** What a save would send. Without a change it is empty. */
export function buildGitSyncChange(
  edits: GitSyncEdits,
  shown: ShownTexts,
  status: GitSyncStatus,
): GitSyncChange {
  const { texts, enabled, keep_activation_local } = edits;
  const change: GitSyncChange = {};
  if (enabled !== undefined && enabled !== isSyncOnByDefault(edits, status)) {
    change.enabled = enabled;
  }
  if (keep_activation_local !== undefined && keep_activation_local !== status.keep_activation_local)
    change.keep_activation_local = keep_activation_local;
  const interval = texts.interval_seconds?.trim();
  if (interval !== undefined && interval !== shown.interval_seconds) {
    change.interval_seconds = Math.max(0, Math.trunc(Number(interval)) || 0);
  }
  for (const name of ["repo_url", "branch", "path"] as const) {
    const text = texts[name]?.trim();
    if (text !== undefined && text !== shown[name]) change[name] = text || null;
  }
  // Nobody knows what is stored of these, so every edit counts.
  for (const name of ["author_name", "author_email"] as const) {
    const text = texts[name]?.trim();
    if (text !== undefined) change[name] = text || null;
  }
  for (const name of ["token", "encryption_key"] as const) {
    const { text, isCleared } = edits[name];
    if (isCleared) change[name] = null;
    else if (text.trim()) change[name] = text.trim();
  }
  return change;
}

/** What decides whether the repository can be reached; empty when none of it changes. */
export const getConnectionKey = (change: GitSyncChange): string =>
  (["repo_url", "branch", "token"] as const)
    .filter((name) => change[name] !== undefined)
    .map((name) => `${name}=${change[name]}`)
    .join("&");

/** Another key, or none any more, for files that other backends may read. */
export const isRewritingRepository = (change: GitSyncChange, status: GitSyncStatus): boolean =>
  change.encryption_key !== undefined &&
  change.repo_url === undefined &&
  status.last_synced_commit !== null;
