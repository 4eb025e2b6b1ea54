import type { PluginReference } from "./plugin-reference.ts";

/** Base64 is for bytes only. What is none is written as JSON writes characters in ASCII. */
const escapeCharacter = (character: string) =>
  `\\u${character.charCodeAt(0).toString(16).padStart(4, "0")}`;

/** The page that asks whether to begin a conversation with the plugins. */
export function buildPluginLaunchPath(plugins: PluginReference[]): string {
  const json = JSON.stringify(plugins).replace(/[^\0-\xFF]/g, escapeCharacter);
  return `/launch?${new URLSearchParams({ plugins: btoa(json) })}`;
}
