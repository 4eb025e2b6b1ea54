import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { SkillRecord } from "@velquin/agent-server-client";
import { fetchSource } from "./fetch-source.ts";
import { isPublicAddress, refusal, type Source } from "./locate-source.ts";
import { loadSkillsOf } from "./read-plugin.ts";

type Options = {
  signal: AbortSignal;
  extensionsPath: string | null;
  fetch?: typeof fetchSource;
};

/** The skills of a plugin that a link asks for. */
export async function loadPluginSkills(
  plugin: Source,
  { fetch = fetchSource, ...options }: Options,
): Promise<SkillRecord[]> {
  if (!isPublicAddress(plugin.source)) {
    throw refusal(
      plugin.source,
      'Its source has to be "github:owner/repository" or an https address without a password.',
    );
  }
  const directory = await mkdtemp(join(tmpdir(), "plugin-"));
  try {
    await fetch(plugin, directory, options);
    const skills = await loadSkillsOf(directory, plugin.source);
    if (skills.length === 0) {
      throw refusal(plugin.source, "It has no skills, and this server uses nothing else.");
    }
    return skills;
  } finally {
    await rm(directory, { recursive: true, force: true });
  }
}
