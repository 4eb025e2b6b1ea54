import { readInside } from "../../../server-kit/src/files/inside-folder.ts";

/** They turn the words around them, so that a user reads something else than he gets. */
const DIRECTIONS = /[\u202A-\u202E\u2066-\u2069]/g;
/** Of lists and records in each other. Who writes them into an answer would fail for more. */
const MAX_DEPTH = 50;

/** What somebody else has written, and users are shown. */
export async function readForeignJson(root: string, path: string, maxBytes: number) {
  return clean(JSON.parse((await readInside(root, path, maxBytes)).toString()));
}

function clean(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) throw new Error("Too many lists stand in each other.");
  if (typeof value === "string") return value.replace(DIRECTIONS, "");
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map((item) => clean(item, depth + 1));
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, clean(item, depth + 1)]),
  );
}
