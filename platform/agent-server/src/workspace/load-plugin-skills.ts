import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, posix } from "node:path";
import type { SkillRecord } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { runCommand } from "../../../server-kit/src/programs/run-command.ts";
import { loadPluginFolder, loadShippedSkills } from "./load-skills.ts";
import { type GitPlace, openGitPlace, runGit } from "../../../server-kit/src/programs/run-git.ts";

export type Plugin = { source: string; ref?: string | null; repo_path?: string | null };

/** What the folder of the extensions package is called elsewhere. */
export const EXTENSIONS_SOURCE = "github:Velquin/extensions";

const FETCH_MS = 60_000;
const MAX_PACK_KILOBYTES = 200_000;

type Options = {
  signal: AbortSignal;
  extensionsPath?: string | null;
  locate?: typeof locatePlugin;
};

/** The skills of a plugin, read out of its repository, or out of the extensions package that is here. */
export async function loadPluginSkills(
  plugin: Plugin,
  { signal, extensionsPath, locate = locatePlugin }: Options,
): Promise<SkillRecord[]> {
  const { source, ref, repo_path } = plugin;
  const folder = posix.normalize(repo_path || ".");
  if (/^(\/|\.\.(\/|$))/.test(folder)) refuse(source, `"${repo_path}" is no folder in it.`);
  const skills =
    extensionsPath && source === EXTENSIONS_SOURCE && !ref
      ? await loadShippedSkills(join(extensionsPath, folder))
      : await fetchSkills(plugin, folder, locate(source), signal);
  if (skills.length === 0) refuse(source, "It has no skills, and this server uses nothing else.");
  return skills;
}

/** Nothing of this is ever checked out: no filter can run, and a link in it leads nowhere. */
async function fetchSkills(
  { source, ref }: Plugin,
  folder: string,
  { address, protocols }: ReturnType<typeof locatePlugin>,
  signal: AbortSignal,
): Promise<SkillRecord[]> {
  const revision = ref || "HEAD";
  // What else git takes for a revision here could be an option, or write one of its references.
  if (!/^\w[\w./-]*$/.test(revision)) refuse(source, `"${revision}" names no branch or tag.`);
  const directory = await mkdtemp(join(tmpdir(), "plugin-"));
  try {
    const place = await openGitPlace(directory);
    await runGit(place, "init", "--quiet", "--template=");
    const { exitCode, stderr } = await runCommand({
      command: `ulimit -f ${MAX_PACK_KILOBYTES}; exec git -c fetch.unpackLimit=1 fetch --quiet --depth=1 --no-tags --no-recurse-submodules --no-auto-maintenance -- "$PLUGIN_ADDRESS" "$PLUGIN_REVISION"`,
      cwd: directory,
      env: {
        ...place.environment,
        GIT_ALLOW_PROTOCOL: protocols,
        PLUGIN_ADDRESS: address,
        PLUGIN_REVISION: revision,
      },
      timeoutMs: FETCH_MS,
      signal,
      maxOutputBytes: 1000,
    });
    if (exitCode !== 0) refuse(source, stderr.trim() || "It is too large, or took too long.");
    const skills = await loadPluginFolder(readerOf(place), folder);
    return skills.map((skill) => ({ ...skill, source: `${source}/${skill.source}` }));
  } finally {
    await rm(directory, { recursive: true, force: true });
  }
}

/** Git may ask the user's own settings for another road, which can be ssh. */
export function locatePlugin(source: string): { address: string; protocols: string } {
  const [, repository] = /^github:([\w.-]+\/[\w.-]+)$/.exec(source) ?? [];
  const address = repository ? `https://github.com/${repository}` : source;
  const url = URL.canParse(address) ? new URL(address) : null;
  if (url?.protocol !== "https:" || url.username || url.password) {
    return refuse(source, 'Its source has to be "github:owner/repository" or an https address.');
  }
  return { address: url.href, protocols: "https:ssh" };
}

function refuse(source: string, reason: string): never {
  throw new ApiError(422, `The plugin ${source} can't be used. ${reason}`);
}

/** Reads the folders and files of what was fetched. */
function readerOf(place: GitPlace) {
  const listEntries = async (path: string) => {
    const output = await runGit(place, "ls-tree", "-z", "--long", "FETCH_HEAD", "--", path);
    return output
      .toString()
      .split("\0")
      .flatMap((line) => {
        const [, mode = "", id = "", size, name = ""] =
          /^(\d+) \w+ (\w+) +(\d+|-)\t(.*)$/s.exec(line) ?? [];
        return name ? [{ mode, id, size: Number(size), name }] : [];
      });
  };
  return {
    list: async (root: string, folder: string) =>
      (await listEntries(`${posix.join(root, folder)}/`)).map(({ name }) => posix.basename(name)),
    async read(root: string, path: string, maxBytes: number): Promise<Buffer> {
      const [file] = await listEntries(posix.join(root, path));
      if (!file?.mode.startsWith("100") || file.size > maxBytes) throw new Error("No skill");
      return runGit(place, "cat-file", "blob", file.id);
    },
  };
}
