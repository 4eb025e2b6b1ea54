import { AgentServerClient, type SkillRecord, SkillsClient } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import {
  getAgentServerClientOptions,
  getAgentServerWorkingDir,
} from "#/api/agent-server-config.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { fetchAllPages } from "#/api/cloud/fetch-all-pages.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

export type CatalogSkill = SkillRecord & { origin: "public" | "user" };

const catalogSchema = z.object({
  skills: z.array(z.looseObject({ name: z.string(), origin: z.enum(["public", "user"]) })),
});

async function getLocalSkills(backend: Backend, projectDir: string): Promise<SkillRecord[]> {
  const client = new SkillsClient(getAgentServerClientOptions(backend));
  const request = { load_public: false, load_user: true, load_project: true, load_org: false };
  const [{ PUBLIC_SKILLS }, { skills }] = await Promise.all([
    // The whole texts: nobody needs them to write a message.
    import("#/utils/extensions/public-skills.ts"),
    client.getSkills({ ...request, project_dir: projectDir }).catch(() => ({ skills: [] })),
  ]);
  return [...(skills ?? []), ...PUBLIC_SKILLS];
}

export const SkillsService = defineService((active) => ({
  /** What an agent can know when it works in the folder. */
  getSkills: (projectDir = getAgentServerWorkingDir()): Promise<SkillRecord[]> =>
    active.backend.kind === "cloud"
      ? fetchAllPages(active, "/api/v1/skills/search")
      : getLocalSkills(active.backend, projectDir),

  /** What the agent of a cloud's conversation has loaded. */
  async getConversationSkills(conversationId: string): Promise<SkillRecord[]> {
    const path = `/api/v1/app-conversations/${encodePathSegment(conversationId)}/skills`;
    const { skills } = await callCloudProxy<{ skills?: SkillRecord[] }>({
      ...active,
      method: "GET",
      path,
    });
    return (skills ?? []).map((skill) => ({ ...skill, source: null }));
  },

  /** The skills that agents of an agent server can have, wherever they work. */
  async getSkillCatalog(): Promise<CatalogSkill[]> {
    const client = new AgentServerClient(getAgentServerClientOptions(active.backend));
    const { data } = catalogSchema.safeParse(await client.get("/api/skills/catalog"));
    if (data) return data.skills as CatalogSkill[];
    throw new Error("The agent server returned a malformed skill catalog.");
  },
}));
