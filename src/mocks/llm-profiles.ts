/*
 * Keeps LLM profiles in memory along with the name of the active one. Activating a profile, or
 * saving or renaming the active one, goes through `activate`, which also passes its configuration
 * to the settings mock, so the two stay in step. Deleting the active profile clears the name but
 * does not touch the settings. Keys are stored as sent, and `showConfig` decides how much of them
 * a read reveals.
 */
import type {
  LlmConfig,
  LlmProfile,
  LlmProfileSummary,
  SaveLlmProfileRequest,
} from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";
import { applyLlmToSettings, createMockCiphertext } from "./settings.ts";

/**
 * The key must equal the `name` inside the entry, so a rename has to replace both.
 */
const profiles = new Map<string, LlmProfile>();
/**
 * Null or the name of a stored profile: deleting clears it and renaming moves it along.
 */
let activeName: string | null = null;

const summarize = ({ name, config, api_key_set }: LlmProfile): LlmProfileSummary => ({
  name,
  model: config.model ?? "",
  base_url: config.base_url ?? null,
  api_key_set,
});

function activate({ name, config, api_key_set }: LlmProfile): void {
  activeName = name;
  applyLlmToSettings(config, api_key_set);
}

/**
 * With a key set, `plaintext` shows it as stored, `encrypted` shows a mock ciphertext made from
 * the profile's name, and anything else, a missing header included, shows null. The stored
 * configuration is not altered, as the change is made on a copy.
 */
function showConfig({ name, config, api_key_set }: LlmProfile, exposure: string | null): LlmConfig {
  if (!api_key_set || exposure === "plaintext") return config;
  return { ...config, api_key: exposure === "encrypted" ? createMockCiphertext(name) : null };
}

const refuseUnknown = (name: string) => refuse(404, `Profile '${name}' not found`);

export const llmProfileHandlers = [
  http.get("*/api/profiles", () =>
    HttpResponse.json({
      profiles: Array.from(profiles.values(), summarize),
      active_profile: activeName,
    }),
  ),
  http.get<{ name: string }>("*/api/profiles/:name", ({ params: { name }, request }) => {
    const profile = profiles.get(name);
    if (!profile) return refuseUnknown(name);
    const config = showConfig(profile, request.headers.get("X-Expose-Secrets"));
    return HttpResponse.json({ ...profile, config });
  }),
  http.post<never, Partial<SaveLlmProfileRequest>>(
    "*/api/profiles/:name/validate",
    async ({ request }) => {
      const { llm } = await request.json();
      if (llm?.model) return HttpResponse.json({ valid: true });
      const error = { type: "invalid_model", message: "Profile requires llm.model" };
      return HttpResponse.json({ valid: false, error });
    },
  ),
  http.post<{ name: string }, Partial<SaveLlmProfileRequest> | null>(
    "*/api/profiles/:name",
    async ({ params: { name }, request }) => {
      const body = await request.json();
      if (!body) return refuse(400, "Empty body");
      // A body without `llm` becomes an empty configuration and is refused by the model check
      // below.
      const config = body.llm ?? {};
      if (!config.model?.trim()) return refuse(400, "Profile requires llm.model");
      // A key of mere spaces counts as not set. The profile is replaced, not merged, so saving
      // without a key drops the earlier one.
      const profile = { name, config, api_key_set: Boolean(config.api_key?.trim()) };
      profiles.set(name, profile);
      // Saving the active profile must reach the settings too, or they would keep the old
      // configuration.
      if (name === activeName) activate(profile);
      return HttpResponse.json({ name, message: `Profile '${name}' saved` }, { status: 201 });
    },
  ),
  http.delete<{ name: string }>("*/api/profiles/:name", ({ params: { name } }) => {
    // Deleting an unknown name does nothing and still answers with success.
    profiles.delete(name);
    if (name === activeName) activeName = null;
    return HttpResponse.json({ name, message: `Profile '${name}' deleted` });
  }),
  http.post<{ name: string }, { new_name?: string }>(
    "*/api/profiles/:name/rename",
    async ({ params: { name }, request }) => {
      // A missing name becomes empty and is refused below, though an unknown profile is reported
      // first.
      const { new_name = "" } = await request.json();
      const profile = profiles.get(name);
      if (!profile) return refuseUnknown(name);
      const newName = new_name.trim();
      if (!newName) return refuse(400, "new_name is required");
      // Keeping the same name is no conflict, even though the map already holds it.
      if (newName !== name && profiles.has(newName)) {
        return refuse(409, `Profile '${newName}' already exists`);
      }
      const renamed = { ...profile, name: newName };
      // Delete before set: when the name is unchanged, the other order would remove the entry just
      // written.
      profiles.delete(name);
      profiles.set(newName, renamed);
      // `activeName` still holds the old name here; `activate` then moves it to the new one.
      if (name === activeName) activate(renamed);
      const message = `Profile '${name}' renamed to '${newName}'`;
      return HttpResponse.json({ name: newName, message });
    },
  ),
  http.post<{ name: string }>("*/api/profiles/:name/activate", ({ params: { name } }) => {
    const profile = profiles.get(name);
    if (!profile) return refuseUnknown(name);
    activate(profile);
    const message = `Profile '${name}' activated and applied to current settings`;
    return HttpResponse.json({ name, message, llm_applied: true });
  }),
];
