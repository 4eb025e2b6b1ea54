import { spawn } from "node:child_process";
import {
  copyFile,
  type FileHandle,
  lstat,
  mkdir,
  mkdtemp,
  open,
  readdir,
  rm,
} from "node:fs/promises";
import { dirname, join, posix } from "node:path";
import type { Readable } from "node:stream";
import { walkInside } from "../files/inside-folder.ts";
import { hasCode } from "../has-code.ts";
import { type GitPlace, openGitPlace, runGit } from "../programs/run-git.ts";
import { runGitRemotely } from "../programs/run-git-remotely.ts";
import { locateSource, refusal, type Repository, type Source } from "./locate-source.ts";

const FETCH_MS = 90_000;
const MAX_BYTES = 200_000_000;
const MAX_FILES = 20_000;
/** In kilobytes. Git unpacks whole objects in memory, and these can be made to be huge. */
const MAX_GIT_MEMORY = 4_000_000;

/** Of a folder of a source, from an earlier time. */
export type Copy = { folder: string; revision: string | null };

type Options = {
  signal: AbortSignal;
  /** The extensions package that is here. */
  extensionsPath: string | null;
  /** Opens a private repository. */
  token?: string | null;
};

/**
 * Writes a folder of a source into `directory`, as plain files: no links, nothing of git. It may come from
 * anybody, so none of its hooks, filters and settings counts, and it is refused when it is too large.
 * `revision` is the commit; a folder of this machine has none. The caller makes and removes `directory`.
 */
export async function fetchSource(
  { copy, ...wanted }: Source & { copy?: Copy | undefined },
  directory: string,
  { signal, extensionsPath, token }: Options,
): Promise<{ revision: string | null }> {
  if (copy) {
    await copyFolder(wanted.source, copy.folder, directory, signal);
    return { revision: copy.revision };
  }
  const path = posix.normalize(wanted.repo_path?.replaceAll("\\", "/") || ".");
  if (/^(\/|\.\.(\/|$))/.test(path)) {
    throw refusal(wanted.source, `"${wanted.repo_path}" is no folder in it.`);
  }
  const place = locateSource(wanted, extensionsPath);
  if ("folder" in place) {
    await copyFolder(wanted.source, join(place.folder, path), directory, signal);
    return { revision: null };
  }
  const given = token ? { username: "x-access-token", password: token } : place.credentials;
  const credentials = place.address.startsWith("http") ? given : undefined;
  const inner = posix.join(place.path ?? "", path).replace(/^\.$|\/$/, "");
  return fetchRepository(wanted, { ...place, credentials, path: inner }, directory, signal);
}

async function copyFolder(source: string, from: string, to: string, signal: AbortSignal) {
  const limit = openLimit(source);
  async function copy(folder: string): Promise<void> {
    for (const entry of await readdir(join(from, folder), { withFileTypes: true })) {
      signal.throwIfAborted();
      const path = posix.join(folder, entry.name);
      if (entry.isDirectory() && entry.name !== ".git") await copy(path);
      if (!entry.isFile()) continue;
      limit((await lstat(join(from, path))).size);
      await mkdir(dirname(join(to, path)), { recursive: true });
      await walkInside(from, path, (place) => copyFile(place, join(to, path)));
    }
  }
  const found = await lstat(from).catch(() => null);
  if (!found?.isDirectory()) throw refusal(source, `There is no folder ${from}.`);
  await copy("");
}

function openLimit(source: string): (size: number) => void {
  let files = 0;
  let bytes = 0;
  return (size) => {
    files += 1;
    bytes += size;
    if (files > MAX_FILES) throw refusal(source, `It has more than ${MAX_FILES} files.`);
    if (bytes > MAX_BYTES) throw refusal(source, `It has more than ${MAX_BYTES / 1e6} MB.`);
  };
}

async function fetchRepository(
  { source, ref }: Source,
  { address, protocols, credentials, path }: Repository,
  directory: string,
  signal: AbortSignal,
): Promise<{ revision: string }> {
  const wanted = ref || "HEAD";
  // What else git takes for a revision here could be an option, or write one of its references.
  if (!/^[^\s\p{C}:*?[\\~^+-][^\s\p{C}:*?[\\~^]*$/u.test(wanted)) {
    throw refusal(source, `"${ref}" names no branch, tag or commit.`);
  }
  // In there, so that it goes with the rest when the server dies.
  const repository = await mkdtemp(join(directory, ".repository-"));
  try {
    const place = await openGitPlace(repository);
    await runGit(place, "init", "--quiet", "--template=");
    const command =
      '-c fetch.unpackLimit=1 -c pack.threads=1 fetch --quiet --depth=1 --no-tags --no-recurse-submodules --no-auto-maintenance -- "$REPOSITORY" "$REVISION"';
    const { exitCode, stderr } = await runGitRemotely(place, command, {
      preparation: `ulimit -f ${MAX_BYTES / 1000}; ulimit -v ${MAX_GIT_MEMORY} 2>&-; `,
      address,
      credentials: credentials ?? null,
      protocols,
      variables: { REVISION: wanted },
      timeoutMs: FETCH_MS,
      signal,
    });
    if (exitCode !== 0) {
      // All that git says when a limit has ended the program that unpacks.
      const isEnded = !stderr.trim() || stderr.includes("index-pack");
      throw refusal(source, isEnded ? "It is too large, or took too long." : stderr.trim());
    }
    const revision = (await runGit(place, "rev-parse", "FETCH_HEAD^{commit}")).toString().trim();
    await writeFiles(place, { source, tree: `${revision}:${path}`, directory, signal });
    return { revision };
  } finally {
    await rm(repository, { recursive: true, force: true });
  }
}

type Target = { source: string; tree: string; directory: string; signal: AbortSignal };
type Blob = { id: string; path: string; size: number; isProgram: boolean };

/** Git's own way to write files runs filters, and makes links. */
async function writeFiles(place: GitPlace, { source, tree, directory, signal }: Target) {
  const files = await listFiles(place, source, tree);
  const git = spawn("git", ["cat-file", "--batch"], {
    cwd: place.directory,
    env: place.environment,
    stdio: ["pipe", "pipe", "ignore"],
    signal,
  });
  try {
    // One that ends early is seen where its output is read.
    git.on("error", () => {});
    git.stdin.on("error", () => {}).end(files.map(({ id }) => `${id}\n`).join(""));
    const take = openPieces(git.stdout);
    for (const { id, path, size, isProgram } of files) {
      await take(`${id} blob ${size}\n`.length);
      const target = join(directory, path);
      const file = await create(target, isProgram).catch((error: unknown) => {
        if (!["EEXIST", "ENAMETOOLONG", "ENOTDIR"].some((code) => hasCode(error, code)))
          throw error;
        throw refusal(source, `It has a file "${path}", which can't be written here.`);
      });
      try {
        await take(size, (piece) => file.writeFile(piece));
      } finally {
        await file.close();
      }
      await take("\n".length);
    }
  } finally {
    git.kill();
  }
}

async function create(target: string, isProgram: boolean): Promise<FileHandle> {
  await mkdir(dirname(target), { recursive: true });
  return open(target, "wx", isProgram ? 0o755 : 0o644);
}

async function listFiles(place: GitPlace, source: string, tree: string): Promise<Blob[]> {
  const output = await runGit(place, "ls-tree", "-r", "-z", "--long", tree).catch(() => {
    const path = tree.replace(/^.*?:/, "");
    throw refusal(source, path ? `It has no folder "${path}".` : "It has too many files.");
  });
  const limit = openLimit(source);
  return output
    .toString()
    .split("\0")
    .flatMap((line) => {
      const [, mode = "", id = "", size, path = ""] =
        /^(100\d+) blob (\w+) +(\d+)\t(.*)$/s.exec(line) ?? [];
      if (!path) return [];
      // Git itself writes no such paths, but somebody else may.
      if (path.split(/[\\/]/).some((name) => /^(|\.{1,2}|\.git)$/i.test(name))) {
        throw refusal(source, `It has a file "${path}", which leads out of it.`);
      }
      limit(Number(size));
      return [{ id, path, size: Number(size), isProgram: mode === "100755" }];
    });
}

/** Hands on the next bytes of an output, piece by piece. */
function openPieces(output: Readable) {
  const chunks = output.iterator() as AsyncIterableIterator<Buffer>;
  let held = Buffer.alloc(0);
  return async (size: number, use?: (piece: Buffer) => Promise<unknown>) => {
    for (let left = size; left > 0;) {
      if (held.length === 0) held = (await chunks.next()).value ?? Buffer.alloc(0);
      if (held.length === 0) throw new Error("git has ended before its last file.");
      const piece = held.subarray(0, left);
      held = held.subarray(piece.length);
      left -= piece.length;
      await use?.(piece);
    }
  };
}
