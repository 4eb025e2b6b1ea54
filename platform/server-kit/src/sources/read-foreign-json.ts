import { readInside } from "../files/inside-folder.ts";
import { isTooDeep } from "../json/is-too-deep.ts";
import { mapTexts } from "../json/map-texts.ts";

/** They turn the words around them, so that a user reads something else than he gets. */
const DIRECTIONS = /[\u202A-\u202E\u2066-\u2069]/g;

/** What somebody else has written, and users are shown. */
export async function readForeignJson(root: string, path: string, maxBytes: number) {
  const content: unknown = JSON.parse((await readInside(root, path, maxBytes)).toString());
  if (isTooDeep(content)) throw new Error("Too many lists stand in each other.");
  return mapTexts(content, (text) => text.replace(DIRECTIONS, ""));
}
