import { gzipSync } from "node:zlib";
import { ARCHIVE_END, packFile } from "./pack-file.ts";
import type { Automation } from "./store/automation.ts";
import type { Store } from "./store/open-store.ts";

/** Where the program of a plugin finds what the user has chosen. */
export const CONFIG_FILE = "config.json";

/** What an automation runs, as an archive; null when its bundle is missing. */
export function findArchive(
  { bundles }: Pick<Store, "bundles">,
  { prompt, tarball_path, plugin_spec }: Automation,
): Uint8Array | null {
  if (tarball_path === undefined) {
    return gzipSync(Buffer.concat([packFile("prompt.md", prompt ?? ""), ARCHIVE_END]));
  }
  const bundle = bundles.find(tarball_path);
  if (!bundle || !plugin_spec) return bundle;
  // The bundle has none, and isn't compressed.
  const config = packFile(CONFIG_FILE, `${JSON.stringify(plugin_spec.config, null, 2)}\n`);
  return gzipSync(Buffer.concat([config, bundle]));
}
