/*
 * Keeps installed plugins behind the routes under /api/plugins and works out which skills a
 * conversation gets from them. Installing and refreshing share one store, which calls back with
 * the fresh details and the old entry, and the callback decides whether the one may replace the
 * other. Plugins in the user's own folders are not in that store; they are read where they lie
 * whenever they are needed. Skills of an installed plugin name the place it came from as their
 * source, so locateFile has to translate that back into the local copy.
 */
import { existsSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import type { InstalledPlugin, LocalPlugin, SkillRecord } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { loadUserSkills } from "../workspace/load-skills.ts";
import type { Installer } from "./installer.ts";
import { loadPluginSkills } from "./load-plugin-skills.ts";
import { placeOf, type Source } from "../../../server-kit/src/sources/locate-source.ts";
import {
  type InstallationOptions,
  type Installed,
  openInstallations,
  type WantedSource,
} from "./open-installations.ts";
import { pluginListRoute } from "./plugin-list-route.ts";
import { loadSkillsOf, PluginDetails, readFetchedPlugin, readPlugin } from "./read-plugin.ts";

/** The user's own plugins lie here. Every agent has them. */
const USER_FOLDERS = [".agents/plugins", ".velquin/plugins"];

const Details = PluginDetails.extend({ enabled: z.boolean() });
type Plugin = Installed<z.infer<typeof Details>>;

const InstallRequest = z.object({
  source: z.string().trim().min(1),
  ref: z.string().trim().nullish(),
  repo_path: z.string().trim().nullish(),
});
const Switch = z.object({ enabled: z.boolean() });
const LoadRequest = z.object({ load_user: z.boolean().default(false) });

export type Plugins = ReturnType<typeof openPlugins>;

/** Keeps the plugins that the user has installed, and gives conversations the skills in them. */
export function openPlugins(directory: string, home: string, options: InstallationOptions) {
  const installed = openInstallations(
    {
      directory,
      details: Details,
      describe: async (folder, wanted) => ({
        ...(await readFetchedPlugin(folder, wanted)),
        enabled: true,
      }),
    },
    options,
  );

  // Only the route refuses a name that is taken. The installer below forces, so its caller has to
  // settle conflicts first. A forced install also switches the plugin on again, as describe says
  // enabled.
  const install = (wanted: WantedSource, signal: AbortSignal, { force = false } = {}) =>
    installed.install(wanted, signal, (fresh, old) => {
      if (old && !force)
        throw new ApiError(409, `The plugin "${fresh.name}" is installed already.`);
      return fresh;
    });

  function find({ params }: ApiRequest): Plugin {
    const plugin = installed.find(params.name ?? "");
    if (!plugin) throw new ApiError(404, `There is no installed plugin "${params.name}".`);
    return plugin;
  }

  const refresh = (plugin: Plugin, signal: AbortSignal) =>
    installed.install(installed.wantedOf(plugin), signal, (fresh, old) => {
      // A refresh leaves a switched-off plugin off, though describe says enabled. Without an old
      // entry it was removed during the fetch and must stay so.
      if (old) return { ...fresh, enabled: old.enabled };
      throw new ApiError(404, "The plugin has been removed in the meantime.");
    });

  const toRecord = (plugin: Plugin): InstalledPlugin => ({
    name: plugin.name,
    enabled: plugin.enabled,
    description: plugin.description,
    source: installed.shownSource(plugin),
    resolved_ref: plugin.resolved_ref,
    repo_path: plugin.repo_path,
    version: plugin.version,
    install_path: installed.pathOf(plugin),
    skills: plugin.skills,
    files: plugin.files,
  });

  async function listOwn(): Promise<(LocalPlugin & { path: string })[]> {
    const folders = await Promise.all(
      USER_FOLDERS.map(async (folder) => {
        // Either folder may be missing, which counts as empty.
        const entries = await readdir(join(home, folder)).catch(() => []);
        return entries.map((name) => ({ name, path: join(home, folder, name) }));
      }),
    );
    const plugins = await Promise.all(
      folders
        .flat()
        .map(async ({ name, path }) => ({ ...(await readPlugin(path, name)), path }))
        .map((plugin) => plugin.catch(() => [])),
    );
    // A plugin that can't be read has become an empty list above, and flat drops it, so one broken
    // folder doesn't hide the others.
    return plugins.flat();
  }

  const shownPlace = (plugin: Plugin): Source => ({
    source: installed.shownSource(plugin),
    repo_path: plugin.repo_path,
  });
  // Reads the files of the copy but gives the shown place as their source; locateFile relies on
  // that.
  const skillsIn = (plugin: Plugin) => loadSkillsOf(installed.pathOf(plugin), shownPlace(plugin));

  const base = "/api/plugins/installed";
  const routes: Route[] = [
    jsonRoute("GET", base, () => ({ plugins: installed.list().map(toRecord) })),
    jsonRoute("POST", "/api/plugins/install", async (request) =>
      toRecord(await install(await readBody(request, InstallRequest), request.signal)),
    ),
    jsonRoute("PATCH", `${base}/:name`, async (request) => {
      const decision = await readBody(request, Switch);
      // Where change returns nothing, find answers with the entry as it stands, or with 404 if it
      // is gone.
      return toRecord(installed.change(find(request), decision) ?? find(request));
    }),
    jsonRoute("DELETE", `${base}/:name`, async (request) => {
      await installed.remove(find(request).name);
      return { success: true };
    }),
    jsonRoute("POST", `${base}/:name/refresh`, async (request) =>
      toRecord(await refresh(find(request), request.signal)),
    ),
    pluginListRoute(options.extensionsPath, installed.list),
    jsonRoute("POST", "/api/plugins", async (request) => {
      const { load_user } = await readBody(request, LoadRequest);
      return { plugins: load_user ? await listOwn() : [] };
    }),
  ];

  const installer: Installer = {
    list: () =>
      installed.list().map((plugin) => ({ ...plugin, source: installed.shownSource(plugin) })),
    install: (wanted, signal) => install(wanted, signal, { force: true }),
  };

  return {
    routes,
    installer,
    /** The skills that every new conversation gets beside the user's own ones. */
    async loadEnabledSkills(): Promise<SkillRecord[]> {
      const enabled = installed.list().filter((plugin) => plugin.enabled);
      const own = (await listOwn()).map(({ path }) => loadSkillsOf(path, { source: path }));
      const skills = (await Promise.all([...enabled.map(skillsIn), ...own])).flat();
      if (skills.length === 0) return [];
      const names = new Set((await loadUserSkills(home)).map(({ name }) => name));
      // Only the user's own skills are compared: an own "greet" leaves out the "greet" of every
      // plugin. Two plugins with a skill of the same name both keep it here.
      return skills.filter(({ name }) => !names.has(name));
    },
    /** Where the file is that a skill of an installed plugin names as its source, else null. */
    locateFile(source: string): string | null {
      const paths = installed.list().flatMap((plugin) => {
        // The slash at the end keeps a plugin at "notes" from claiming files of "notes-extra".
        // What follows it is the path inside the copy, such as "skills/greet/SKILL.md" below the
        // install path.
        const place = `${placeOf(shownPlace(plugin))}/`;
        const isIn = source.startsWith(place);
        return isIn ? [join(installed.pathOf(plugin), source.slice(place.length))] : [];
      });
      // Several plugins can match when one lies within the place of another; the first whose file
      // exists wins.
      return paths.find(existsSync) ?? null;
    },
    /** The skills of a plugin that a start names: of the installed copy, where it means that one. */
    async loadSkills(plugin: Source, signal: AbortSignal): Promise<SkillRecord[]> {
      // The ref has to equal the resolved one, with empty and missing both taken as null. A start
      // with a branch name that was resolved to something else is therefore loaded from its
      // source. The enabled switch isn't looked at, so a plugin that is off can still be asked
      // for.
      const copy = installed
        .list()
        .find(
          (other) =>
            installed.shownSource(other) === plugin.source &&
            other.resolved_ref === (plugin.ref || null) &&
            (other.repo_path || null) === (plugin.repo_path || null),
        );
      if (copy) return skillsIn(copy);
      return loadPluginSkills(plugin, { signal, extensionsPath: options.extensionsPath });
    },
  };
}
