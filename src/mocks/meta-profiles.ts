/*
 * Keeps meta-profiles in memory and answers the requests that list, read, save, activate and
 * delete them. Saving fills the map in which the other handlers look names up, so a profile must
 * be saved before it can be activated. The active one is held by name alone, apart from the map,
 * and both start anew when the module is loaded again.
 */
import type { MetaProfileConfig, MetaProfileSummary } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";

const profiles = new Map<string, Partial<MetaProfileConfig>>();
let activeName: string | null = null;

const refuseUnknown = (name: string) => refuse(404, `Meta-profile '${name}' not found`);

const summarize = ([name, { classifier_model = "", classes = [] }]: [
  string,
  Partial<MetaProfileConfig>,
]): MetaProfileSummary => ({ name, classifier_model, num_classes: classes.length });

export const metaProfileHandlers = [
  http.get("*/api/meta-profiles", () =>
    HttpResponse.json({
      meta_profiles: Array.from(profiles, summarize),
      active_meta_profile: activeName,
    }),
  ),
  http.get<{ name: string }>("*/api/meta-profiles/:name", ({ params: { name } }) => {
    const config = profiles.get(name);
    return config ? HttpResponse.json({ name, config }) : refuseUnknown(name);
  }),
  http.post<{ name: string }, Partial<MetaProfileConfig>>(
    "*/api/meta-profiles/:name",
    async ({ params: { name }, request }) => {
      const config = await request.json();
      const { classifier_model, classes, prompt_template } = config;
      // Either one class or the placeholder in the prompt will do. An empty list of classes with a
      // prompt that lacks the placeholder ends in the 422.
      const canChoose = classes?.length || prompt_template?.includes("{{ instance_text }}");
      if (!classifier_model?.trim() || !canChoose) {
        return refuse(422, "A classifier and valid routing prompt or classes are required");
      }
      // Replaces a profile of that name as a whole; nothing is merged.
      profiles.set(name, config);
      return HttpResponse.json({ name, message: "Meta-profile saved" });
    },
  ),
  http.post<{ name: string }>("*/api/meta-profiles/:name/activate", ({ params: { name } }) => {
    if (!profiles.has(name)) return refuseUnknown(name);
    activeName = name;
    return HttpResponse.json({ name, message: "Meta-profile activated" });
  }),
  http.delete<{ name: string }>("*/api/meta-profiles/:name", ({ params: { name } }) => {
    if (!profiles.delete(name)) return refuseUnknown(name);
    // Without this the list would go on naming a profile that is gone.
    if (name === activeName) activeName = null;
    return HttpResponse.json({ name, message: "Meta-profile deleted" });
  }),
];
