import { randomUUID } from "node:crypto";
import { mkdirSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { z } from "zod";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import { removeFolder, replaceFolder } from "../../../server-kit/src/files/replace-folder.ts";
import { openStateFile } from "../../../server-kit/src/files/state-file.ts";
import { putItem } from "../../../server-kit/src/json/items.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { type Copy, fetchSource } from "../../../server-kit/src/sources/fetch-source.ts";
import {
  refusal,
  type Source,
  withoutSecrets,
} from "../../../server-kit/src/sources/locate-source.ts";

const Installation = z.object({
  name: z.string(),
  /** Encrypted, since it may hold a password. */
  source: z.string(),
  requested_ref: z.string().nullable(),
  resolved_ref: z.string().nullable(),
  repo_path: z.string().nullable(),
  /** The saved secret that opens the repository. */
  token_secret: z.string().nullable().default(null),
  installed_at: z.string(),
  /** Each install has one of its own. */
  folder: z.string(),
});

type Installation = z.infer<typeof Installation>;

/** Of an installed thing, with what its kind adds. */
export type Installed<Details> = Installation & Details;

export type WantedSource = Source & {
  token_secret?: string | null;
  /** Taken in place of what is at the source now. */
  copy?: Copy;
  /** It must have this one: the user has agreed to nothing that takes the place of another. */
  name?: string;
};

export type InstallationOptions = {
  extensionsPath: string | null;
  secrets: SecretBox;
  /** The value of a saved secret, or null. */
  secret: (name: string) => string | null;
  noteDraft: NoteDraft;
  warn: (message: string) => void;
};

type Kind<Details> = {
  /** Keeps the list, and a folder for each thing. */
  directory: string;
  details: z.ZodType<Details>;
  /** Checks what was fetched, and says what it is. */
  describe: (folder: string, wanted: WantedSource) => Promise<Details & { name: string }>;
  /** Ends what still works with the files of a thing, before they go. */
  release?: (name: string) => Promise<void>;
};

/**
 * Keeps what was fetched from elsewhere. It gets ready in a folder of its own, and counts from the moment
 * at which the list names it. So a server may end at any time: there is the old one, or the new one.
 */
export function openInstallations<Details>(
  { directory, details, describe, release }: Kind<Details>,
  { extensionsPath, secrets, secret, noteDraft, warn }: InstallationOptions,
) {
  type Item = Installed<Details>;
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  const List = z.looseObject({ installed: z.array(Installation.and(details)).default([]) });
  const stored = openStateFile(join(directory, "installed.json"), List, { secrets, warn });
  const list = (): Item[] => stored.read().installed;
  const pathOf = ({ folder }: Installation) => join(directory, folder);
  const sourceOf = ({ source }: Installation) => secrets.open(source) ?? "";
  const shownSource = (item: Installation) => withoutSecrets(sourceOf(item));

  async function removeFiles(item: Installation): Promise<void> {
    await release?.(item.name);
    await removeFolder(pathOf(item), noteDraft);
  }

  /** Of a server that has died between two steps. */
  function removeRemains(): void {
    const used = new Set(list().map(({ folder }) => folder));
    for (const entry of readdirSync(directory, { withFileTypes: true })) {
      if (entry.isDirectory() && !entry.name.startsWith(".") && !used.has(entry.name)) {
        void removeFolder(join(directory, entry.name), noteDraft).catch(() => {});
      }
    }
  }
  try {
    removeRemains();
  } catch (error) {
    warn(`What is left of earlier installs could not be removed: ${String(error)}`);
  }

  /** An update sends the source as it was shown, without the password that it had. */
  function completeSource({ source, repo_path }: Source): string {
    const known = list().find(
      (item) => shownSource(item) === source && item.repo_path === (repo_path || null),
    );
    return known ? sourceOf(known) : source;
  }

  return {
    list,
    find: (name: string): Item | undefined => list().find((item) => item.name === name),
    pathOf,
    shownSource,
    /** What brings the newest version of a thing. */
    wantedOf: (item: Item): WantedSource => ({
      name: item.name,
      source: sourceOf(item),
      ref: item.requested_ref,
      repo_path: item.repo_path,
      token_secret: item.token_secret,
    }),
    /**
     * Fetches a thing, and has it take the place of the one of its name. `settle` says how it is to stand
     * in the list, or throws when it is not to.
     */
    async install(
      wanted: WantedSource,
      signal: AbortSignal,
      settle: (fresh: Item, old: Item | undefined) => Item,
    ): Promise<Item> {
      const { ref, repo_path, token_secret, copy } = wanted;
      const source = completeSource(wanted);
      const token = token_secret && secret(token_secret);
      const { item, old } = await replaceFolder(directory, noteDraft, async (draft, putAs) => {
        const options = { signal, extensionsPath, token };
        const { revision } = await fetchSource({ source, ref, repo_path, copy }, draft, options);
        const about = await describe(draft, wanted);
        if (wanted.name && about.name !== wanted.name) {
          throw refusal(source, `It is called "${about.name}" now, and not "${wanted.name}".`);
        }
        const fresh = {
          ...about,
          source: secrets.seal(source),
          requested_ref: ref || null,
          resolved_ref: revision,
          repo_path: repo_path || null,
          token_secret: token_secret || null,
          installed_at: new Date().toISOString(),
          folder: randomUUID(),
        };
        return stored.update(({ installed }) => {
          const old = installed.find(({ name }) => name === fresh.name);
          const item = settle(fresh, old);
          putAs(fresh.folder);
          putItem(installed, "name", item);
          return { item, old };
        });
      });
      if (old) await removeFiles(old);
      return item;
    },
    /** Changes what was decided about one install, and not about another that has come since. */
    change(item: Item, change: Partial<Details>): Item | undefined {
      return stored.update(({ installed }) => {
        const current = installed.find(({ folder }) => folder === item.folder);
        return current && Object.assign(current, change);
      });
    },
    async remove(name: string): Promise<void> {
      const removed = stored.update((state) => {
        const found = state.installed.find((item) => item.name === name);
        state.installed = state.installed.filter((item) => item !== found);
        return found;
      });
      if (removed) await removeFiles(removed);
    },
  };
}
