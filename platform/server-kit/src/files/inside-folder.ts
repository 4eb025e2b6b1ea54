import { constants, existsSync } from "node:fs";
import { type FileHandle, lstat, mkdir, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, normalize, relative, resolve, sep } from "node:path";
import { ApiError } from "../http/route.ts";
import { open, readdir } from "./patient-files.ts";

/** What a system lacks of these counts as 0 between others. */
const { O_RDONLY, O_DIRECTORY, O_NOFOLLOW, O_NONBLOCK } = constants;

/** Here some systems offer a way into a folder that is held open, wherever it has gone since. */
const HELD_FOLDERS = "/proc/self/fd";
const hasHeldFolders = existsSync(HELD_FOLDERS);

/**
 * The way from a folder to what a path in it leads to, with all links resolved. Refuses what lies
 * outside: a workspace may come from anywhere, and link to the user's keys.
 */
export async function findInside(root: string, path: string): Promise<string> {
  const folder = await realpath(root);
  const found = await realpath(resolve(folder, path)).catch(() => null);
  if (found === null) throw new ApiError(404, `${path} does not exist.`);
  const way = relative(folder, found);
  if (isAbsolute(way) || way.split(sep)[0] === "..") throw outside(path);
  return way;
}

/** The same for what need not be there yet. */
export async function findPlaceInside(root: string, path: string): Promise<string> {
  return findInside(root, path).catch(async (error: unknown) => {
    if (!(error instanceof ApiError && error.status === 404)) throw error;
    return join(await findPlaceInside(root, dirname(path)), basename(path));
  });
}

/**
 * Walks from a folder to a file, or to where it is to be, and gives `work` the path to work with. No
 * step of the way is a link. The folders are held open, so that a link that takes the place of one
 * meanwhile changes nothing; for the file itself `work` adds O_NOFOLLOW.
 */
export async function walkInside<Result>(
  root: string,
  way: string,
  work: (place: string) => Promise<Result>,
  { create = false } = {},
): Promise<Result> {
  const names = normalize(dirname(way))
    .split(sep)
    .filter((name) => name !== ".");
  if (names.includes("..")) throw outside(way);

  let folder = await open(root, O_RDONLY | O_DIRECTORY);
  let path = root;
  const enter = (name: string) =>
    `${hasHeldFolders ? join(HELD_FOLDERS, String(folder.fd)) : path}${sep}${name}`;
  try {
    for (const name of names) {
      path = enter(name);
      if (create) await mkdir(path).catch(unlessThere);
      await refuseLink(path, way);
      const next = await open(path, O_RDONLY | O_DIRECTORY | O_NOFOLLOW);
      await folder.close();
      folder = next;
    }
    const place = enter(basename(way) || ".");
    await refuseLink(place, way);
    return await work(place);
  } finally {
    await folder.close();
  }
}

/**
 * Opens what a path leads to, also through links that stay inside. It may be a folder, or a pipe. The
 * caller closes it.
 */
export async function openInside(root: string, path: string): Promise<FileHandle> {
  // Without O_NONBLOCK a pipe would wait for its writer.
  const flags = O_RDONLY | O_NOFOLLOW | O_NONBLOCK;
  return walkInside(root, await findInside(root, path), (place) => open(place, flags));
}

/** The content of an ordinary file. Fails for all else, and for a larger one. */
export async function readInside(root: string, path: string, maxBytes: number): Promise<Buffer> {
  const file = await openInside(root, path);
  try {
    const found = await file.stat();
    if (!found.isFile()) throw new ApiError(400, `${path} is not an ordinary file.`);
    if (found.size > maxBytes) throw new ApiError(413, `${path} is too large.`);
    return await file.readFile();
  } finally {
    await file.close();
  }
}

/** The names in a folder. */
export async function listInside(root: string, path: string): Promise<string[]> {
  return walkInside(root, await findInside(root, path), (place) => readdir(place));
}

/** O_NOFOLLOW refuses it too, but not on every system, and not in words. */
async function refuseLink(path: string, way: string): Promise<void> {
  const found = await lstat(path).catch(() => null);
  if (found?.isSymbolicLink()) {
    throw new ApiError(403, `${way} is a link, or lies behind one, and is left alone.`);
  }
}

function unlessThere(error: NodeJS.ErrnoException): void {
  if (error.code !== "EEXIST") throw error;
}

function outside(path: string): ApiError {
  return new ApiError(403, `${path} leads to a place outside of the workspace.`);
}
