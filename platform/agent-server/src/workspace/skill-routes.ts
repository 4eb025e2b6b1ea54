/*
 * Answers requests for the skills of chosen sources, for a catalogue of the user's and the shipped
 * skills, and for the hooks of a project. The handlers check the body, turn the project's path
 * into a located one and leave the reading to the loaders; here the results are only chosen,
 * ordered and labelled. The routes themselves keep nothing between requests.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { loadHooks } from "./load-hooks.ts";
import { loadProjectSkills, loadShippedSkills, loadUserSkills } from "./load-skills.ts";
import { locatePath } from "./locate-path.ts";

const HooksRequest = z.object({ project_dir: z.string().min(1) });
/**
 * Each source is off unless the request turns it on, so an empty object gets an empty list.
 */
const SkillsRequest = z.object({
  load_public: z.boolean().default(false),
  load_user: z.boolean().default(false),
  load_project: z.boolean().default(false),
  project_dir: z.string().nullish(),
});

type Options = {
  home: string;
  extensionsPath: string | null;
  /** What the user's plugins bring to every new conversation. */
  loadPluginSkills: () => Promise<SkillRecord[]>;
};

export function skillRoutes({ home, extensionsPath, loadPluginSkills }: Options): Route[] {
  const loadPublicSkills = async () => (extensionsPath ? loadShippedSkills(extensionsPath) : []);

  return [
    jsonRoute("POST", "/api/skills", async (request) => {
      const wanted = await readBody(request, SkillsRequest);
      // Without a folder, `load_project` has no effect and is no error.
      const project = wanted.load_project && wanted.project_dir;
      // The results keep this order whichever load ends first, and equal names all stay in. If one
      // load fails, the whole request fails.
      const skills = await Promise.all([
        wanted.load_user ? loadUserSkills(home) : [],
        wanted.load_user ? loadPluginSkills() : [],
        project ? loadProjectSkills(locatePath(home, project)) : [],
        wanted.load_public ? loadPublicSkills() : [],
      ]);
      return { skills: skills.flat() };
    }),
    jsonRoute("GET", "/api/skills/catalog", async () => {
      const own = await loadUserSkills(home);
      const shipped = await loadPublicSkills();
      // A skill of the user's hides the shipped one of the same name.
      const names = new Set(own.map(({ name }) => name));
      const skills: SkillRecord[] = [
        ...shipped.filter(({ name }) => !names.has(name)).map(asOrigin("public")),
        ...own.map(asOrigin("user")),
      ];
      return { skills };
    }),
    jsonRoute("POST", "/api/hooks", async (request) => {
      const { project_dir } = await readBody(request, HooksRequest);
      return { hook_config: await loadHooks(home, locatePath(home, project_dir)) };
    }),
  ];
}

const asOrigin =
  (origin: "public" | "user") =>
  (skill: SkillRecord): SkillRecord => ({ ...skill, origin });
