/*
 * Installs skills into the user's skill folders and lists what is there, with the source of each.
 * There is no index: the folders themselves are the record, and a small file inside an installed
 * skill tells its origin. Opening first clears up what earlier installs have left, and only warns
 * if that fails.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { replaceFolder, settleFolders } from "../../../server-kit/src/files/replace-folder.ts";
import { readSkill, USER_SKILL_FOLDERS } from "../workspace/load-skills.ts";
import { fetchSource } from "../../../server-kit/src/sources/fetch-source.ts";
import type { InstalledFrom, Installer } from "./installer.ts";
import { withoutSecrets } from "../../../server-kit/src/sources/locate-source.ts";
import type { InstallationOptions } from "./open-installations.ts";

/** Says in the folder of a skill where it was installed from. One without it is the user's own work. */
const ORIGIN_FILE = ".origin.json";

const Origin = z.object({ source: z.string(), repo_path: z.string().nullable() });

/** The skills of the user, which every agent reads by itself. */
export function openUserSkills(
  home: string,
  { extensionsPath, secret, noteDraft, warn }: InstallationOptions,
): Installer {
  const folders = USER_SKILL_FOLDERS.map((folder) => join(home, folder));
  const newest = join(home, ".velquin/skills");
  for (const folder of folders) {
    try {
      settleFolders(folder);
    } catch (error) {
      warn(`What is left of earlier installs could not be removed: ${String(error)}`);
    }
  }

  function originOf(path: string): Omit<InstalledFrom, "name"> {
    try {
      return Origin.parse(JSON.parse(readFileSync(join(path, ORIGIN_FILE), "utf8")));
    } catch {
      // Also where the file is damaged or the skill is a single .md file: its own path then counts
      // as its source.
      return { source: path, repo_path: null };
    }
  }

  return {
    list: () =>
      folders.filter(existsSync).flatMap((folder) =>
        readdirSync(folder).map((file) => ({
          name: file.replace(/\.md$/, ""),
          ...originOf(join(folder, file)),
        })),
      ),
    async install({ name, token_secret, ...wanted }, signal) {
      const isIn = (folder: string) =>
        [name, `${name}.md`].some((file) => existsSync(join(folder, file)));
      // Where it is already, since agents take the first of a name.
      const parent = folders.find(isIn) ?? newest;
      await mkdir(parent, { recursive: true });
      await replaceFolder(parent, noteDraft, async (draft, putAs) => {
        const token = token_secret && secret(token_secret);
        await fetchSource(wanted, draft, { signal, extensionsPath, token });
        // The result isn't used. What matters is that an error here ends the install before the
        // draft gets its name.
        await readSkill(draft, "");
        const origin = {
          source: withoutSecrets(wanted.source),
          repo_path: wanted.repo_path ?? null,
        };
        // Written after the fetch, so it replaces an origin file that came along with the skill.
        await writeFile(join(draft, ORIGIN_FILE), JSON.stringify(origin));
        putAs(name);
      });
      // Only now that the folder is in place: an old "greet.md" beside a new "greet" would list
      // the skill twice, and a failed install must leave the old one alone.
      await rm(join(parent, `${name}.md`), { force: true });
    },
  };
}
