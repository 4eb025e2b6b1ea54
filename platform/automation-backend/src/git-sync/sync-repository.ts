import { mkdir, rm, writeFile } from "node:fs/promises";
import { join, posix } from "node:path";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { GitCredentials } from "../../../server-kit/src/programs/git-credentials.ts";
import {
  findObject,
  type GitPlace,
  openGitPlace,
  runGit,
} from "../../../server-kit/src/programs/run-git.ts";
import { runGitRemotely, wantsLogin } from "../../../server-kit/src/programs/run-git-remotely.ts";

export type Remote = {
  /** Without a password. */
  address: string;
  credentials: GitCredentials | null;
  protocols: string;
  branch: string;
  /** The folder of the files; empty for the repository's own. */
  path: string;
};

/** The page waits so long for the result of a sync, or of a check. */
const FIRST_ANSWER_MS = 20_000;
/** For the first copy of a large repository. */
const TRANSFER_MS = 600_000;
/** Ends a transfer in which nothing has moved for half a minute. */
const STALL = "-c http.lowSpeedLimit=1 -c http.lowSpeedTime=30";

const FILE = /^\d+ \w+ (\w+) +(\d+|-)\t([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})\.yaml$/;

export const fileNameOf = (automationId: string) => `${automationId}.yaml`;

/** Runs a git command that talks to the repository, and says in words what went wrong. */
async function reach(
  place: GitPlace,
  { address, credentials, protocols, branch }: Remote,
  command: string,
  timeoutMs: number,
  signal: AbortSignal,
): Promise<string> {
  const { exitCode, stdout, stderr } = await runGitRemotely(place, `${STALL} ${command}`, {
    address,
    credentials,
    protocols,
    variables: { BRANCH: `refs/heads/${branch}` },
    timeoutMs,
    signal,
  });
  signal.throwIfAborted();
  if (exitCode === 0) return stdout;
  const problem = stderr.trim();
  if (exitCode === -1) {
    throw new ApiError(504, `${address} did not answer within ${timeoutMs / 1000} seconds.`);
  }
  const hint = wantsLogin(problem) ? " Enter an access token that may read and write it." : "";
  throw new ApiError(502, `${address} refused, or could not be reached.${hint}\n${problem}`);
}

/** The newest commit of the branch; null when there is none yet. */
export async function findTip(folder: string, remote: Remote, signal: AbortSignal) {
  makePrivateFolder(folder);
  const place = await openGitPlace(folder, { mayFetch: true });
  const command = 'ls-remote --quiet -- "$REPOSITORY" "$BRANCH"';
  const answer = await reach(place, remote, command, FIRST_ANSWER_MS, signal);
  return /^\w+(?=\t)/.exec(answer)?.[0] ?? null;
}

export type SyncRepository = Awaited<ReturnType<typeof openSyncRepository>>;

/**
 * A copy of the remote repository, in which no file is ever checked out: neither a link nor a filter in it
 * can do anything.
 */
export async function openSyncRepository(folder: string, remote: Remote, signal: AbortSignal) {
  const drafts = join(folder, ".git", "drafts");
  makePrivateFolder(folder);
  const outside = await openGitPlace(folder);
  // In a copy that is there already this does nothing.
  await runGit(outside, "init", "--quiet", "--template=");
  const place = await openGitPlace(folder, { mayFetch: true });
  const run = async (...args: string[]) => (await runGit(place, ...args)).toString().trim();

  /** Refuses a path in which something else than a folder would stand in the way of the files. */
  async function hasFolder(commit: string): Promise<boolean> {
    const names = remote.path.split("/").filter(Boolean);
    for (const index of names.keys()) {
      const path = names.slice(0, index + 1).join("/");
      const entry = await run("ls-tree", "-z", commit, "--", path);
      if (!entry) return false;
      if (!entry.startsWith("040000 ")) {
        throw new ApiError(409, `"${path}" in the repository is no folder, but a file or a link.`);
      }
    }
    return true;
  }

  return {
    /** Fetches the branch, unless this commit of it is here. */
    async fetch(tip: string): Promise<string> {
      if (await findObject(place, `${tip}^{commit}`)) return tip;
      const command =
        'fetch --quiet --no-tags --no-recurse-submodules --no-auto-maintenance -- "$REPOSITORY" "+$BRANCH:refs/sync/tip"';
      try {
        await reach(place, remote, command, TRANSFER_MS, signal);
      } catch (error) {
        // The commit may have come without its files, and the next sync would take it for whole.
        await rm(join(folder, ".git"), { recursive: true, force: true });
        throw error;
      }
      return run("rev-parse", "refs/sync/tip^{commit}");
    },

    async holds(tip: string, commit: string): Promise<boolean> {
      if (!(await findObject(place, `${commit}^{commit}`))) return false;
      return (await run("merge-base", "--all", tip, commit).catch(() => "")) === commit;
    },

    /** The ids of the files' contents, and their sizes in bytes, by the ids of their automations. */
    async list(commit: string): Promise<Map<string, { blob: string; size: number }>> {
      if (!(await hasFolder(commit))) return new Map();
      const entries = await run("ls-tree", "-lz", `${commit}:${remote.path}`);
      return new Map(
        entries.split("\0").flatMap((entry) => {
          const [, blob, size, id] = FILE.exec(entry) ?? [];
          // A folder has none.
          return blob && id ? [[id, { blob, size: Number(size) || 0 }] as const] : [];
        }),
      );
    },

    read: async (blob: string): Promise<string> =>
      (await runGit(place, "cat-file", "blob", blob)).toString(),

    /** Writes and removes files upon a commit. Null removes one. */
    async commit(
      parent: string | null,
      texts: Map<string, string | null>,
      author: { name: string; email: string },
    ) {
      await run("read-tree", ...(parent ? [parent] : ["--empty"]));
      const written = [...texts].filter((entry): entry is [string, string] => entry[1] !== null);
      const removed = [...texts.keys()].filter((id) => texts.get(id) === null);
      const pathOf = (id: string) => posix.join(remote.path, fileNameOf(id));
      await mkdir(drafts, { recursive: true });
      try {
        for (const [id, text] of written) await writeFile(join(drafts, fileNameOf(id)), text);
        const blobs = new Map<string, string>();
        for (const [id] of written) {
          const draft = join(drafts, fileNameOf(id));
          blobs.set(id, await run("hash-object", "-w", "--no-filters", "--", draft));
        }
        const entries = [...blobs].flatMap(([id, blob]) => [
          "--cacheinfo",
          `100644,${blob},${pathOf(id)}`,
        ]);
        if (entries.length > 0) await run("update-index", "--add", ...entries);
        if (removed.length > 0) {
          await run("update-index", "--force-remove", "--", ...removed.map(pathOf));
        }
        const tree = await run("write-tree");
        const identity = Object.fromEntries(
          ["AUTHOR", "COMMITTER"].flatMap((role) => [
            [`GIT_${role}_NAME`, author.name],
            [`GIT_${role}_EMAIL`, author.email],
          ]),
        );
        const signed = { ...place, environment: { ...place.environment, ...identity } };
        const ancestry = parent ? ["-p", parent] : [];
        const message = ["-m", "Sync automations"];
        const id = (await runGit(signed, "commit-tree", tree, ...ancestry, ...message)).toString();
        return { id: id.trim(), blobs };
      } finally {
        await rm(drafts, { recursive: true, force: true });
      }
    },

    /** Fails when the branch has gone on in the meantime. */
    async push(commit: string): Promise<void> {
      await run("update-ref", "refs/sync/own", commit);
      const command =
        'push --quiet --no-signed --recurse-submodules=no -- "$REPOSITORY" "refs/sync/own:$BRANCH"';
      await reach(place, remote, command, TRANSFER_MS, signal);
    },
  };
}
