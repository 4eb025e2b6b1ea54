import type { SkillRecord } from "@velquin/agent-server-client";
import { refusal, type Source } from "../../../server-kit/src/sources/locate-source.ts";
import {
  type FetchOptions,
  withLinkedPlugin,
} from "../../../server-kit/src/sources/with-linked-plugin.ts";
import { loadSkillsOf } from "./read-plugin.ts";

/** The skills of a plugin that a link asks for. */
export const loadPluginSkills = (plugin: Source, options: FetchOptions): Promise<SkillRecord[]> =>
  withLinkedPlugin(plugin, options, async (folder) => {
    const skills = await loadSkillsOf(folder, plugin);
    if (skills.length > 0) return skills;
    throw refusal(plugin.source, "It has no skills, and this server uses nothing else.");
  });
