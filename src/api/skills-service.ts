/*
 * Fetches the skill catalog of an agent server and refuses it as a whole when its shape is wrong.
 */
import { AgentServerClient, type SkillRecord } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

export type CatalogSkill = SkillRecord & { origin: "public" | "user" };

/**
 * Loose entries keep the fields that aren't named here, which the cast to `CatalogSkill` relies
 * on. One entry with another origin fails the whole list.
 */
const catalogSchema = z.object({
  skills: z.array(z.looseObject({ name: z.string(), origin: z.enum(["public", "user"]) })),
});

export const SkillsService = {
  /** The skills that agents of an agent server can have, wherever they work. */
  async getSkillCatalog(): Promise<CatalogSkill[]> {
    const client = new AgentServerClient(getAgentServerClientOptions());
    const { data } = catalogSchema.safeParse(await client.get("/api/skills/catalog"));
    if (data) return data.skills as CatalogSkill[];
    throw new Error("The agent server returned a malformed skill catalog.");
  },
};
