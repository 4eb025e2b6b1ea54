/*
 * Reads the manifest in a plugin's folder, checks it and gives it a name. Whatever fails on the
 * way, reading or checking, reaches the caller as one refusal that names the plugin's source.
 */
import { z } from "zod";
import { readForeignJson } from "../../../server-kit/src/sources/read-foreign-json.ts";
import {
  nameOfSource,
  refusal,
  type Source,
} from "../../../server-kit/src/sources/locate-source.ts";
import { problemsOf } from "../read-checked.ts";
import { CheckedTrigger } from "../requests.ts";
import { ConfigSchema } from "../store/automation.ts";

const MANIFEST = "plugin.json";
const MAX_BYTES = 100_000;

/**
 * Keys that aren't listed here are dropped from the result.
 */
const Manifest = z.object({
  name: z.string().trim().min(1).max(200).optional(),
  description: z.string().default(""),
  automation: z.object(
    {
      entrypoint: z.string().trim().min(1),
      setup_script_path: z.string().optional(),
      config_schema: ConfigSchema.prefault({}),
      suggested_trigger: CheckedTrigger.refine(({ type }) => type === "cron", "It is no schedule."),
    },
    { error: "It brings no program for an automation." },
  ),
});

/** What the plugin in a folder says of the program that it brings. */
export async function readPluginManifest(folder: string, plugin: Source) {
  try {
    const content = await readForeignJson(folder, MANIFEST, MAX_BYTES);
    // The source gives the name only if the manifest has none. A blank one is trimmed to nothing
    // and refused, not replaced.
    const { name = nameOfSource(plugin), ...manifest } = Manifest.parse(content);
    return { ...manifest, name };
  } catch (error) {
    // Failed checks are told with their fields, such as "automation: It brings no program for an
    // automation." All other errors, a missing file among them, share one sentence.
    const problem =
      error instanceof z.ZodError
        ? problemsOf(error)
            .map(({ field, message }) => `${field}: ${message}`)
            .join(" ")
        : `It has no ${MANIFEST} that can be read.`;
    throw refusal(plugin.source, problem);
  }
}

export type PluginManifest = Awaited<ReturnType<typeof readPluginManifest>>;
