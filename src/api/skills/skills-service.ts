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
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

export type CatalogSkill = SkillRecord & { origin: "public" | "user" };

const catalogSchema = z.object({
  skills: z.array(z.looseObject({ name: z.string(), origin: z.enum(["public", "user"]) })),
});

/** With the whole texts: nobody needs them to write a message. */
const loadPublicSkills = async () =>
  (await import("#/utils/extensions/public-skills.ts")).PUBLIC_SKILLS;

/** Those that the agent server finds in the user's own folders, and in a project's where one is named. */
async function findOwnSkills(backend: Backend, projectDir?: string): Promise<SkillRecord[]> {
  const { skills } = await new SkillsClient(getAgentServerClientOptions(backend)).getSkills({
    load_public: false,
    load_user: true,
    load_project: projectDir !== undefined,
    load_org: false,
    ...(projectDir !== undefined && { project_dir: projectDir }),
  });
  return skills ?? [];
}

async function getLocalSkills(backend: Backend, projectDir: string): Promise<SkillRecord[]> {
  const [own, shipped] = await Promise.all([
    findOwnSkills(backend, projectDir).catch(() => []),
    loadPublicSkills(),
  ]);
  return [...own, ...shipped];
}

/** Completes the platform's own skills by what only the page knows of them. */
function completeCatalog(skills: CatalogSkill[], shipped: SkillRecord[]): CatalogSkill[] {
  const shippedByName = new Map(shipped.map((skill) => [skill.name, skill]));
  return skills.map((skill) => {
    if (skill.origin === "user") return skill;
    const known = shippedByName.get(skill.name);
    return {
      ...skill,
      source: "public",
      ...(known && {
        category: known.category,
        license: skill.license ?? known.license ?? null,
        compatibility: skill.compatibility ?? known.compatibility ?? null,
      }),
    };
  });
}

/** For agent servers that are too old to have a catalogue. */
async function buildCatalog(backend: Backend, shipped: SkillRecord[]): Promise<CatalogSkill[]> {
  const own = await findOwnSkills(backend);
  const ownNames = new Set(own.map(({ name }) => name));
  return [
    ...shipped
      .filter(({ name }) => !ownNames.has(name))
      .map((skill) => ({ ...skill, origin: "public" as const })),
    ...own.map((skill) => ({ ...skill, origin: "user" as const })),
  ];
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
    const { backend } = active;
    const client = new AgentServerClient(getAgentServerClientOptions(backend));
    const [shipped, answer] = await Promise.all([
      loadPublicSkills(),
      client.get("/api/skills/catalog").catch((error: unknown) => {
        if (isSdkHttpStatusError(error, 404)) return null;
        throw error;
      }),
    ]);
    if (answer === null) return buildCatalog(backend, shipped);
    const { data } = catalogSchema.safeParse(answer);
    if (data) return completeCatalog(data.skills as CatalogSkill[], shipped);
    throw new Error("The agent server returned a malformed skill catalog.");
  },
}));
