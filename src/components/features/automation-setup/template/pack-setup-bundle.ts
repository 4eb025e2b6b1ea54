/*
 * Packs the files that the manifest lists for a template into a gzipped tar, followed by a config
 * file made from the answers. The manifest gives the names and the extensions package the
 * contents, and a name without text there stops the packing before anything is built.
 */
import { AUTOMATION_BUNDLE_FILES } from "@velquin/extensions/automations";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { BUNDLE_CONFIG_FILE_NAME } from "#/manifests/validate-setup-entry.ts";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/**
 * The owner may write; everyone may read and run.
 */
const EXECUTABLE_FILE = 0o755;

/** The program of a ready-made automation, with the user's answers beside it. */
export function packSetupBundle(
  { id, setup }: SetupManifestEntry,
  config: unknown,
): Promise<Uint8Array<ArrayBuffer>> {
  const { bundle } = setup;
  if (!bundle) throw new Error(`'${id}' declares no bundle.`);
  const contents = isRecord(AUTOMATION_BUNDLE_FILES) ? getOwn(AUTOMATION_BUNDLE_FILES, id) : null;
  if (!isRecord(contents) || Object.keys(contents).length === 0) {
    throw new Error(`The published extensions package ships no bundle files for '${id}'.`);
  }
  const names = Object.keys(bundle.files).sort();
  // All the missing names are gathered, so that one error tells of them together.
  const missing = names.filter((name) => typeof contents[name] !== "string");
  if (missing.length > 0) {
    const list = missing.join(", ");
    throw new Error(
      `The published extensions package is missing bundle files for '${id}': ${list}.`,
    );
  }
  // The first word without a leading "./": "./run.sh --once" gives "run.sh". With "python main.py"
  // it is "python", which matches no file of that name in the list, so "main.py" keeps the default
  // mode.
  const program = bundle.entrypoint.trim().split(/\s+/)[0]?.replace(/^\.\//, "");
  return createTarGz([
    ...names.map((name) => ({
      name,
      content: String(contents[name]),
      ...([bundle.setupScript, program].includes(name) && { mode: EXECUTABLE_FILE }),
    })),
    { name: BUNDLE_CONFIG_FILE_NAME, content: `${JSON.stringify(config ?? {}, null, 2)}\n` },
  ]);
}
