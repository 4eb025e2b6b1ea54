import { randomUUID } from "node:crypto";
import { mkdir, readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import type { InstallTavrelExtensionRequest } from "@velquin/agent-server-client";
import { z } from "zod";
import { openStateFile } from "../../../server-kit/src/files/state-file.ts";
import { isUntouchedFor } from "../../../server-kit/src/files/untouched-for.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { fetchSource } from "../extensions/fetch-source.ts";
import { withoutSecrets } from "../extensions/locate-source.ts";
import { Manifest, readManifest } from "./read-manifest.ts";

/** No install takes so long. What is left of one has been given up. */
const REMAINS_LIFE_MS = 600_000;

const InstalledApp = z.object({
  name: z.string(),
  manifest: Manifest,
  /** Encrypted, since it may hold a password. */
  source: z.string(),
  requested_ref: z.string().nullable(),
  resolved_ref: z.string().nullable(),
  repo_path: z.string().nullable(),
  installed_at: z.string(),
  /** Each install has one of its own. */
  folder: z.string(),
  enabled: z.boolean(),
  /** The secrets that the app's program may read. Null until the user has agreed to run it. */
  granted: z.array(z.string()).nullable(),
});

export type InstalledApp = z.infer<typeof InstalledApp>;

const InstalledApps = z.looseObject({ apps: z.array(InstalledApp).default([]) });

type Options = {
  /** Keeps the list, and a folder for each app. */
  directory: string;
  extensionsPath: string | null;
  secrets: SecretBox;
  warn: (message: string) => void;
  /** Ends what still works with an app's files, before they go. */
  release: (name: string) => Promise<void>;
};

/**
 * An install gets ready in a folder of its own, and counts from the moment at which the list names it. So
 * a server may end at any time: there is the old app, or the new one.
 */
export async function openInstalledApps(options: Options) {
  const { directory, extensionsPath, secrets, warn, release } = options;
  await mkdir(directory, { recursive: true, mode: 0o700 });
  const stored = openStateFile(join(directory, "apps.json"), InstalledApps, { secrets, warn });
  const pathOf = ({ folder }: Pick<InstalledApp, "folder">) => join(directory, folder);
  const removeFiles = (app: Pick<InstalledApp, "folder">) =>
    rm(pathOf(app), { recursive: true, force: true });
  const shownSource = ({ source }: InstalledApp) => withoutSecrets(secrets.open(source) ?? "");

  async function removeRemains(): Promise<void> {
    const used = stored.read().apps.map(({ folder }) => folder);
    const entries = await readdir(directory, { withFileTypes: true });
    const remains = entries
      .filter((entry) => entry.isDirectory() && !used.includes(entry.name))
      .filter(({ name }) => isUntouchedFor(join(directory, name), REMAINS_LIFE_MS));
    await Promise.all(remains.map(({ name }) => removeFiles({ folder: name })));
  }
  await removeRemains().catch(() => {});

  /** An update sends the source as it was shown, without the password that it had. */
  function completeSource({ source, repo_path }: InstallTavrelExtensionRequest): string {
    const known = stored
      .read()
      .apps.find((app) => shownSource(app) === source && app.repo_path === (repo_path ?? null));
    return (known && secrets.open(known.source)) ?? source;
  }

  async function fetchApp(
    request: InstallTavrelExtensionRequest,
    folder: string,
    signal: AbortSignal,
  ): Promise<InstalledApp> {
    const { ref = null, repo_path = null } = request;
    const source = completeSource(request);
    const path = pathOf({ folder });
    await mkdir(path, { mode: 0o700 });
    const wanted = { source, ref, repo_path };
    const { revision } = await fetchSource(wanted, path, { signal, extensionsPath });
    const manifest = await readManifest(path);
    return {
      name: manifest.name,
      manifest,
      source: secrets.seal(source),
      requested_ref: ref,
      resolved_ref: revision,
      repo_path,
      installed_at: new Date().toISOString(),
      folder,
      enabled: false,
      granted: null,
    };
  }

  /** Gives the app in whose place it comes. */
  const putApp = (app: InstalledApp, force: boolean) =>
    stored.update(({ apps }) => {
      const old = apps.find(({ name }) => name === app.name);
      if (old && !force) {
        throw new ApiError(409, `Tavrel extension '${app.name}' is already installed.`);
      }
      putItem(apps, "name", app);
      return old;
    });

  return {
    pathOf,
    shownSource,
    list: () => stored.read().apps,
    find(name: string): InstalledApp {
      return findIn(stored.read().apps, name);
    },
    async install(request: InstallTavrelExtensionRequest, signal: AbortSignal) {
      const folder = randomUUID();
      let app: InstalledApp;
      let replaced: InstalledApp | undefined;
      try {
        app = await fetchApp(request, folder, signal);
        replaced = putApp(app, request.force ?? false);
      } catch (error) {
        await removeFiles({ folder });
        throw error;
      }
      if (replaced) {
        await release(app.name);
        await removeFiles(replaced);
      }
      return app;
    },
    /** Changes what the user has decided about this install, and not about one that has come since. */
    decide(app: InstalledApp, decision: Partial<Pick<InstalledApp, "enabled" | "granted">>) {
      return stored.update(({ apps }) => {
        const current = findIn(apps, app.name);
        if (current.folder !== app.folder) throw changed();
        return Object.assign(current, decision);
      });
    },
    async remove(name: string): Promise<void> {
      const app = stored.update(({ apps }) => {
        const found = findIn(apps, name);
        removeItem(apps, "name", name);
        return found;
      });
      await release(name);
      await removeFiles(app);
    },
  };
}

export const changed = () =>
  new ApiError(409, "The app has been updated in the meantime. Review it again, then enable it.");

function findIn(apps: InstalledApp[], name: string): InstalledApp {
  const app = apps.find((candidate) => candidate.name === name);
  if (!app) throw new ApiError(404, `Tavrel extension '${name}' is not installed.`);
  return app;
}
