import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, isAbsolute, join, posix, relative, resolve, sep } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { ApiError } from "../http/route.ts";
import type { GitCredentials } from "../programs/git-credentials.ts";

/** What a user names to install something from. */
export type Source = { source: string; ref?: string | null; repo_path?: string | null };

/** What the folder of the extensions package is called elsewhere. */
export const EXTENSIONS_SOURCE = "github:Velquin/extensions";

export type Repository = {
  /** Without credentials: it stands on the command lines of git, which every user of a machine sees. */
  address: string;
  /** Ways to a host that git may take, also when the user's settings send it to another one. */
  protocols: string;
  credentials?: GitCredentials;
  /** Where in it to look, with slashes. */
  path?: string;
};

const PROTOCOLS: Record<string, string> = {
  "https:": "https:ssh",
  "http:": "http:https:ssh",
  "git:": "git:https:ssh",
  "ssh:": "ssh",
};

/**
 * A folder of this machine, or what git is to fetch. Nothing else goes to git, which takes some texts for
 * options, and some for commands.
 */
export function locateSource(
  { source, ref }: Source,
  extensionsPath: string | null = null,
): { folder: string } | Repository {
  if (extensionsPath && source === EXTENSIONS_SOURCE && !ref) return { folder: extensionsPath };
  const [, repository] = /^github:(\w[\w.-]*\/\w[\w.-]*)$/.exec(source) ?? [];
  if (repository) return { address: `https://github.com/${repository}`, protocols: "https:ssh" };
  if (/^\w[\w.-]*@\w[\w.-]*:[^-:]/.test(source)) return { address: source, protocols: "ssh" };
  if (isAbsolute(source)) return locateFolder(resolve(source), ref ? "above" : "bare");
  if (/^~[\\/]/.test(source)) {
    return locateSource({ source: join(homedir(), source.slice(2)), ref }, null);
  }

  // Without the slashes git would take it for the name of a computer.
  const url = source.includes("://") && URL.canParse(source) ? new URL(source) : null;
  if (url?.protocol === "file:" && !url.host) {
    return locateFolder(fileURLToPath(url), ref ? "above" : "here");
  }
  const protocols = url && PROTOCOLS[url.protocol];
  if (!protocols || !/^\w/.test(url.hostname)) {
    throw refusal(
      source,
      'It has to be "github:owner/repository", the address of a git repository, or the full path of a folder.',
    );
  }
  // Git would put paths of its own behind it.
  if (url.search) throw refusal(source, "No repository has an address with a query.");
  const credentials = { username: decode(url.username), password: decode(url.password) };
  const address = withoutSecrets(source);
  return { address, protocols, ...(address !== source && { credentials }) };
}

/** A part of an address. */
export function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    // A password with a "%" in it, as it was typed.
    return text;
  }
}

/**
 * Users try out what they write, so a folder counts as it is now. Only who asks for a revision, or gives
 * the address of a repository, means what has been committed.
 */
function locateFolder(
  folder: string,
  repositoryMayLie: "above" | "here" | "bare",
): { folder: string } | Repository {
  const isBare = (place: string) =>
    ["HEAD", "objects", "refs"].every((name) => existsSync(join(place, name)));
  const isRepository = (place: string) =>
    isBare(place) || (repositoryMayLie !== "bare" && existsSync(join(place, ".git")));
  let place = folder;
  while (repositoryMayLie === "above" && !isRepository(place) && dirname(place) !== place) {
    place = dirname(place);
  }
  if (!isRepository(place)) return { folder };
  const path = relative(place, folder).split(sep).join("/");
  return { address: pathToFileURL(place).href, protocols: "file", path };
}

/**
 * What others may name for the user, in a link or in a marketplace: they must not choose from the folders
 * of this machine, nor bring credentials along, nor write a host with letters that look like others.
 */
export const isPublicAddress = (source: string): boolean =>
  /^(github:|https:\/\/[\w.:-]+(\/|$))[!-~]*$/.test(source);

/** What to call something that has no name of its own. */
export const nameOfSource = ({ source, repo_path }: Source): string =>
  posix
    .basename(repo_path || source.replace(/[\\/]+$/, "").replace(/\.git$/, ""))
    .replace(/^.*:/, "");

/** Where something comes from, in one line: a repository may have many in its folders. */
export const placeOf = ({ source, repo_path }: Source): string =>
  [withoutSecrets(source), repo_path].filter(Boolean).join("/");

/** A source as it may be shown, logged and named in errors. */
export function withoutSecrets(source: string): string {
  if (!source.includes("://")) return source.replace(/^[^\\/@]{2,}:.*@/s, "");
  // What can't be read may have a password with a slash in it.
  if (!URL.canParse(source)) return source.replace(/:\/\/.*@/s, "://").replace(/[?#].*/s, "");
  const url = new URL(source);
  // The name by which one enters over SSH opens nothing. Elsewhere it can be a token.
  const username = url.protocol === "ssh:" ? url.username : "";
  if (!url.password && !url.search && url.username === username) return source;
  return Object.assign(url, { username, password: "", search: "" }).href;
}

export const refusal = (source: string, reason: string) =>
  new ApiError(422, `${withoutSecrets(source)} can't be used. ${reason}`);
