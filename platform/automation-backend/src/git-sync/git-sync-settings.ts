/*
 * Checks what a user may set for git sync, merges it into the stored settings, and makes of them
 * what git needs to reach the repository. A change is parsed by the schema first; changeSettings
 * then takes a login out of the address, seals the secrets and drops the record of past syncs if
 * the target is another. remoteOf later opens the sealed login and completes its user name. The
 * login belongs to the origin of the address, so whoever changes how one is stored has to look at
 * the other.
 */
import { posix } from "node:path";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { GitCredentials } from "../../../server-kit/src/programs/git-credentials.ts";
import { GIT_HOSTS } from "../../../server-kit/src/programs/git-hosts.ts";
import { decode } from "../../../server-kit/src/sources/locate-source.ts";
import { foreignSecret, type SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { GitSync } from "../store/keep-git-sync.ts";
import { newSalt } from "./file-cipher.ts";
import type { Remote } from "./sync-repository.ts";

/**
 * The short form, such as git@host:org/repo.git. A second colon after the first would name a
 * transport helper of git, and a dash could pass for an option.
 */
const OVER_SSH = /^\w[\w.-]*@\w[\w.-]*:[^-:]/;

/**
 * Accepts the short ssh form, an absolute path, file: without a host, and http, https or ssh. The
 * host has to begin with a letter, digit or underscore, since ssh could take "-o..." for an
 * option. "ext::sh -c x" does parse as a URL, but fails by its protocol.
 */
const isAddress = (address: string): boolean => {
  if (OVER_SSH.test(address) || address.startsWith("/")) return true;
  const url = URL.canParse(address) ? new URL(address) : null;
  if (url?.protocol === "file:") return url.host === "";
  return url !== null && /^(https?|ssh):$/.test(url.protocol) && /^\w/.test(url.hostname);
};

/** What git would take for something else than a branch is none. */
const isBranch = (name: string) =>
  /^[^\s\p{C}:*?[\\~^/.-][^\s\p{C}:*?[\\~^]*$/u.test(name) &&
  !/\.\.|\/[/.]|@\{|[/.]$|\.lock(\/|$)/.test(name);

/**
 * Looks at the path as it was entered, before changeSettings normalizes it, so even "a/../b" is
 * refused. The case of ".git" is ignored because some file systems ignore it.
 */
const isFolder = (path: string) =>
  !/[\\\p{C}]|^\/|^~/u.test(path) &&
  path.split("/").every((name) => name !== ".." && name.toLowerCase() !== ".git");

const text = z.string().trim();
const line = text.regex(/^\P{Cc}*$/u, "It may have no control characters in it.");

/**
 * A field that is absent leaves its setting alone. Empty text passes the checks of address, branch
 * and path, as changeSettings treats it like null.
 */
export const GitSyncChange = z
  .object({
    enabled: z.boolean().describe("Off pauses it. The first repository turns it on."),
    keep_activation_local: z.boolean().describe("Git doesn't record which automations are on."),
    interval_seconds: z.int().min(0).describe("0: only when it is asked for."),
    repo_url: line
      .refine((address) => !address || isAddress(address), {
        error:
          "The repository needs an address that begins with https:// or ssh://, such as https://github.com/org/repo.git.",
      })
      // It would be shown and logged, and often is a token.
      .refine((address) => !/^https?:.*\?/i.test(address), {
        error: "No repository has an address with a query. Enter an access token in its own field.",
      })
      .nullable(),
    branch: text
      .refine((name) => !name || isBranch(name), { error: "This can't be the name of a branch." })
      .nullable(),
    path: text
      .refine((path) => !path || isFolder(path), {
        error: "The path has to name a folder inside of the repository, such as automations.",
      })
      .nullable(),
    author_name: line.max(200).nullable(),
    author_email: line.max(200).nullable(),
    token: text.nullable().describe("Opens the repository. It is never read back."),
    encryption_key: text
      .nullable()
      .describe("Encrypts the files. It is never read back, and without it nobody can read them."),
  })
  .partial();
export type GitSyncChange = z.infer<typeof GitSyncChange>;

/**
 * These describe one repository, branch and folder, and mean nothing for another.
 */
const NEVER_SYNCED = {
  base_commit: null,
  last_synced_commit: null,
  last_synced_at: null,
  last_error: null,
  last_error_at: null,
};

/** The settings with a change. What is null goes back to how it was at first. */
export function changeSettings(
  before: GitSync,
  { repo_url, token, encryption_key, ...change }: GitSyncChange,
  secrets: SecretBox,
): GitSync {
  // The path is stored in one form: "a//b/" becomes "a/b", and "./" becomes ".", the root of the
  // repository.
  const after: GitSync = {
    ...before,
    ...change,
    branch: change.branch === undefined ? before.branch : change.branch || "main",
    path:
      change.path === undefined
        ? before.path
        : posix.normalize(change.path || "automations").replace(/\/$/, ""),
  };
  // The address comes before the token: a token in the same change then replaces both a login from
  // the address and the null that a new origin leaves.
  if (repo_url !== undefined) {
    const { address, login } = splitAddress(repo_url ?? "");
    after.repo_url = address;
    if (login) after.sealedLogin = secrets.seal(JSON.stringify(login));
    // Else whoever may change the address could have the token sent to himself.
    else if (before.repo_url && originOf(address) !== originOf(before.repo_url))
      after.sealedLogin = null;
    // Only the step from no repository to one turns syncing on, and an explicit `enabled: false`
    // still wins.
    if (!before.repo_url && address) after.enabled = change.enabled ?? true;
  }
  if (token !== undefined) {
    const login: GitCredentials = { username: "", password: token ?? "" };
    // The user name stays empty here, and remoteOf fills it in by the host.
    after.sealedLogin = token ? secrets.seal(JSON.stringify(login)) : null;
  }
  if (encryption_key !== undefined) {
    after.sealedKey = encryption_key ? secrets.seal(encryption_key) : null;
    // Each key that is entered gets a new salt, even the same one again. Older files stay readable
    // with the same passphrase, because each names the salt it was written with.
    after.keySalt = encryption_key ? newSalt() : "";
  }
  if (!after.repo_url) {
    if (change.enabled) throw new ApiError(422, "Enter the URL of a repository first.");
    after.enabled = false;
  }
  // Compares the normalized values, so "automations/" in place of "automations" is no move. A new
  // token or key alone keeps the record too.
  const isMoved = (["repo_url", "branch", "path"] as const).some(
    (key) => after[key] !== before[key],
  );
  return isMoved ? { ...after, ...NEVER_SYNCED } : after;
}

/** An address may hold a password, which has to be kept apart from it. */
function splitAddress(received: string): { address: string; login: GitCredentials | null } {
  const url = received.includes("://") && URL.canParse(received) ? new URL(received) : null;
  if (!url?.username && !url?.password) return { address: received, login: null };
  const login = { username: decode(url.username), password: decode(url.password) };
  url.password = "";
  // Over ssh it is only the name of the account there.
  if (url.protocol === "ssh:") return { address: url.href, login: null };
  url.username = "";
  return { address: url.href, login };
}

/**
 * For https this is scheme, host and port, so another repository on the same host keeps the login.
 * What is no URL is compared as a whole.
 */
const originOf = (address: string) => (URL.canParse(address) ? new URL(address).origin : address);

const usernameFor = (address: string): string =>
  Object.values(GIT_HOSTS).find((host) => originOf(address) === host.address)?.username ??
  "x-access-token";

/**
 * Only http and https get a login; for other addresses a sealed one isn't even opened. The path
 * "." becomes empty.
 */
export function remoteOf(settings: GitSync, secrets: SecretBox, protocols: string): Remote {
  const { repo_url: address, branch, path, sealedLogin } = settings;
  const hasLogin = sealedLogin !== null && /^https?:/i.test(address);
  const login: GitCredentials | null = hasLogin
    ? JSON.parse(openSecret(sealedLogin, secrets))
    : null;
  return {
    address,
    branch,
    path: path === "." ? "" : path,
    credentials: login && { ...login, username: login.username || usernameFor(address) },
    protocols,
  };
}

/**
 * Throws instead of passing the null on, so that no sync goes ahead as if there were no secret.
 */
export function openSecret(sealed: string, secrets: SecretBox): string {
  const secret = secrets.open(sealed);
  if (secret === null) throw foreignSecret();
  return secret;
}
