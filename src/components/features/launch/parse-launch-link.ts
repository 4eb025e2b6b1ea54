/*
 * Turns the query of a launch link into plugins and a message, or into the name of an error. An
 * encoded list of plugins comes before a single plugin given by its own parameters, and a message
 * alone will also do. Nothing here throws on a malformed list: the caller gets a string to check
 * for.
 */
import * as z from "zod/mini";
import type { LaunchPlugin } from "#/types/app-conversation.ts";

export type LaunchLinkError = "invalid_format" | "no_plugins";

/** What a link asks for: plugins, a first message, or both. */
type LaunchLink = { plugins: LaunchPlugin[]; message: string };

const MAX_MESSAGE_LENGTH = 500;

/**
 * Null and a missing value both become undefined, while a number fails the whole list.
 */
const text = z.pipe(
  z.nullish(z.string()),
  z.transform((value) => value ?? undefined),
);
const plugins = z.array(
  z.object({
    source: z.string(),
    ref: text,
    repo_path: text,
    // Whatever it is: the user sees it, and the backend judges it.
    parameters: z.optional(z.custom<LaunchPlugin["parameters"]>()),
  }),
);

function sanitizeLaunchMessage(message: string | null): string {
  const withoutTags = (message ?? "").replace(/<[^>]*>/g, "");
  // Not half of a character.
  return withoutTags.slice(0, MAX_MESSAGE_LENGTH).replace(/[\uD800-\uDBFF]$/, "");
}

/**
 * Bad base64, bad JSON and a wrong shape all throw, and all end as null.
 */
function readPlugins(encoded: string): LaunchPlugin[] | null {
  try {
    return plugins.parse(JSON.parse(atob(encoded)));
  } catch {
    return null;
  }
}

export function parseLaunchLink(search: string): LaunchLink | LaunchLinkError {
  const parameters = new URLSearchParams(search);
  const message = sanitizeLaunchMessage(parameters.get("message"));
  const encoded = parameters.get("plugins");
  // An empty value falls through to plugin_source; a broken one does not.
  if (encoded) {
    const listed = readPlugins(encoded);
    if (!listed) return "invalid_format";
    return listed.length > 0 ? { plugins: listed, message } : "no_plugins";
  }
  const source = parameters.get("plugin_source");
  if (source) {
    const ref = parameters.get("plugin_ref") ?? undefined;
    const repo_path = parameters.get("plugin_repo_path") ?? undefined;
    return { plugins: [{ source, ref, repo_path }], message };
  }
  return message ? { plugins: [], message } : "no_plugins";
}
