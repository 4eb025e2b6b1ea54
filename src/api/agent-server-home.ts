import { type ClientOptions, FileClient } from "@velquin/agent-server-client";
import { type ClientOverrides, getAgentServerClientOptions } from "./agent-server-config.ts";

const TRAILING_SEPARATORS = /[/\\]+$/;

/** By host. Callers that come while a server is being asked wait for the same answer. */
const homeDirectories = new Map<string, Promise<string>>();

async function readHomeDirectory(options: ClientOptions): Promise<string> {
  const { home } = await new FileClient(options).getHome();
  if (!home) throw new Error("Agent server returned an empty home directory");
  return home.replace(TRAILING_SEPARATORS, "");
}

async function getAgentServerHomeDir(overrides: ClientOverrides): Promise<string> {
  const options = getAgentServerClientOptions(overrides);
  const known = homeDirectories.get(options.host);
  if (known) return known;
  const lookup = readHomeDirectory(options);
  homeDirectories.set(options.host, lookup);
  lookup.catch(() => homeDirectories.delete(options.host));
  return lookup;
}

/**
 * The server's file operations take absolute paths only; a relative one starts at its home
 * directory. Blanks stay: with and without them, a name may belong to two folders.
 */
export async function resolveAbsoluteAgentServerPath(
  workingDir: string,
  overrides: ClientOverrides = {},
): Promise<string> {
  const path = workingDir.replace(TRAILING_SEPARATORS, "");
  if (/^([a-z]:)?[/\\]/i.test(path)) return path;
  const home = await getAgentServerHomeDir(overrides);
  return path ? `${home}/${path}` : home;
}
