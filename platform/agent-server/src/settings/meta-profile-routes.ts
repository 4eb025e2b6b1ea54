/*
 * Serves the HTTP routes that list, read, save, activate and delete meta-profiles in the stored
 * settings. Each change goes through `settings.update`, so the list of profiles and the name of
 * the active one are altered together in one state. `findProfile` stands before each use of a
 * profile that must exist and turns an unknown name into a 404. Saving has a gate of its own: a
 * config that can't route is refused with a 422 before the state is touched.
 */
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";
import { metaProfileConfigSchema, type StoredSettings } from "./stored-settings.ts";

/**
 * A config needs a classifier that isn't blank and something to choose by: classes, or a prompt
 * with the placeholder for the task. So "Task: {{ instance_text }}" passes without classes, and
 * "Task:" doesn't.
 */
const usableSchema = metaProfileConfigSchema.refine(
  ({ classifier_model, classes, prompt_template }) =>
    classifier_model.trim() &&
    (classes.length > 0 || /\{\{\s*instance_text\s*\}\}/.test(prompt_template)),
);

export function metaProfileRoutes(settings: StateFile<StoredSettings>): Route[] {
  function listProfiles() {
    const { meta_profiles, active_meta_profile } = settings.read();
    const summaries = meta_profiles.map(({ name, config }) => ({
      name,
      classifier_model: config.classifier_model,
      num_classes: config.classes.length,
    }));
    return { meta_profiles: summaries, active_meta_profile };
  }

  async function saveProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const config = usableSchema.safeParse(await request.json());
    if (!config.success) {
      throw new ApiError(422, "A classifier and valid routing prompt or classes are required");
    }
    const profile = { name, config: config.data };
    settings.update((state) => putItem(state.meta_profiles, "name", profile));
    return { name, message: "Meta-profile saved" };
  }

  function activateProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    // The look-up throws before the assignment, so an unknown name leaves the active profile as it
    // was.
    settings.update((state) => {
      state.active_meta_profile = findProfile(state, name).name;
    });
    return { name, message: "Meta-profile activated" };
  }

  function deleteProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    settings.update((state) => {
      // Called only for its 404; the profile it returns isn't used.
      findProfile(state, name);
      removeItem(state.meta_profiles, "name", name);
      // Cleared in the same update, or the active name would point to a profile that is gone.
      if (state.active_meta_profile === name) state.active_meta_profile = null;
    });
    return { name, message: "Meta-profile deleted" };
  }

  return [
    jsonRoute("GET", "/api/meta-profiles", listProfiles),
    jsonRoute("GET", "/api/meta-profiles/:name", ({ params }) =>
      findProfile(settings.read(), params.name ?? ""),
    ),
    jsonRoute("POST", "/api/meta-profiles/:name", saveProfile),
    jsonRoute("POST", "/api/meta-profiles/:name/activate", activateProfile),
    jsonRoute("DELETE", "/api/meta-profiles/:name", deleteProfile),
  ];
}

function findProfile(state: StoredSettings, name: string) {
  const profile = state.meta_profiles.find((candidate) => candidate.name === name);
  if (!profile) throw new ApiError(404, `Meta-profile '${name}' not found`);
  return profile;
}
