/*
 * Builds the routes with which a client looks around on the host, downloads a file and uploads
 * one. A requested path is first resolved against the home folder, and only then is the disk
 * touched. What fails while listing, opening or saving goes through fileRefusal together with the
 * path, so the caller gets a refusal that names it. Plans take a stricter way of opening than
 * other files.
 */
import type { HostDirectory, HostHome, HostLocation } from "@velquin/agent-server-client";
import { constants, existsSync } from "node:fs";
import { type FileHandle, mkdir, open, readdir, stat } from "node:fs/promises";
import { dirname, join, parse, sep } from "node:path";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import { fileRefusal } from "../../../server-kit/src/files/file-refusal.ts";
import { openInside } from "../../../server-kit/src/files/inside-folder.ts";
import { writeBeside } from "../../../server-kit/src/files/write-beside.ts";
import { answerWithFile } from "../../../server-kit/src/http/answer-with-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { saveUpload } from "../../../server-kit/src/http/save-upload.ts";
import { locatePath, wantedPath } from "./locate-path.ts";
import { PLAN_PATH } from "./plan-path.ts";

const FAVORITES = ["Desktop", "Documents", "Downloads"];

export function fileRoutes(home: string, noteDraft: NoteDraft): Route[] {
  return [
    jsonRoute("GET", "/api/file/home", () => describeHome(home)),
    jsonRoute("GET", "/api/file/search_subdirs", async ({ query }) => {
      const path = locatePath(home, query.get("path") ?? "");
      const items = await listFolders(path).catch((error) => {
        throw fileRefusal(error, path);
      });
      // The whole list goes out at once, under two names, so there is no next page.
      return { path, items, subdirs: items, next_page_id: null };
    }),
    {
      method: "GET",
      path: "/api/file/download",
      async handle({ query, headers }) {
        const path = wantedPath(home, query);
        const file = await openWanted(path).catch((error) => {
          throw fileRefusal(error, path);
        });
        return answerWithFile(path, file, headers);
      },
    },
    jsonRoute("POST", "/api/file/upload", async ({ query, headers, body }) => {
      const target = wantedPath(home, query);
      try {
        // An upload may name folders that do not exist yet. They have to be there before the draft
        // is written.
        await mkdir(dirname(target), { recursive: true });
        await writeBeside(target, noteDraft, (draft) => saveUpload(body, headers, draft));
      } catch (error) {
        throw fileRefusal(error, target);
      }
      return { success: true };
    }),
  ];
}

/** Users open what they like. A plan is shown unasked, so it must not be a link out of its workspace. */
function openWanted(path: string): Promise<FileHandle> {
  // With the separator in front the match starts at a whole path segment: a folder whose name
  // merely ends like the start of PLAN_PATH does not count.
  const plan = join(sep, PLAN_PATH);
  return path.endsWith(plan)
    ? openInside(path.slice(0, -plan.length) || sep, PLAN_PATH)
    : open(path, constants.O_RDONLY | constants.O_NONBLOCK);
}

function describeHome(home: string): HostHome {
  const favorites: HostLocation[] = FAVORITES.map((label) => ({ label, path: join(home, label) }));
  // For a home of "/home/ada" the root is "/".
  const { root } = parse(home);
  return {
    home,
    favorites: favorites.filter(({ path }) => existsSync(path)),
    locations: [{ label: root, path: root }],
  };
}

/** The folders that a user may choose, without the hidden ones. */
async function listFolders(path: string): Promise<HostDirectory[]> {
  const entries = await readdir(path, { withFileTypes: true });
  const folders = await Promise.all(
    entries.map(async (entry) => {
      const place = join(path, entry.name);
      if (entry.name.startsWith(".")) return [];
      // An entry describes the link itself, not its target, so a link to a folder needs a second
      // look.
      const isFolder =
        entry.isDirectory() || (entry.isSymbolicLink() && (await leadsToFolder(place)));
      return isFolder ? [{ name: entry.name, path: place }] : [];
    }),
  );
  // Skipped entries are empty arrays, which flat() removes.
  return folders.flat().sort((a, b) => a.name.localeCompare(b.name));
}

async function leadsToFolder(link: string): Promise<boolean> {
  // stat follows the link. A broken one counts as no folder instead of failing the whole list.
  return stat(link).then(
    (target) => target.isDirectory(),
    () => false,
  );
}
