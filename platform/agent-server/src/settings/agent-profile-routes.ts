/*
 * Serves the agent profiles over HTTP: list, read, save, delete, rename and activate. The handlers
 * share one settings file; changes go through `settings.update`, and their checks come before the
 * state is touched. Profiles are looked up by name, except for activation, which goes by id. Those
 * that are shown first pass through `asProjectAgent`, and a single one also has its secrets
 * concealed for the request.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { AgentProfile, AgentProfileSummary } from "@velquin/agent-server-client";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";
import { concealSecrets, sealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { agentProfileSchema, foreignFields } from "./agent-profile-schema.ts";
import { addMissingProfiles } from "./add-missing-profiles.ts";
import { asProjectAgent } from "./as-project-agent.ts";
import { checkWholeNumbers } from "./check-whole-numbers.ts";
import { agentSettingsSchema } from "./settings-schemas.ts";
import type { StoredSettings } from "./stored-settings.ts";
import { secretFields } from "./secret-fields.ts";

export function agentProfileRoutes(
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
  /** A cloud has none. */
  knowsProjects = true,
): Route[] {
  // Listing can write: missing profiles are added first, so even the first list on new settings
  // has an agent to offer.
  function listProfiles() {
    addMissingProfiles(settings, secrets, knowsProjects);
    const state = settings.read();
    return {
      profiles: state.agent_profiles.map((profile) => summarize(asProjectAgent(state, profile))),
      active_agent_profile_id: state.active_agent_profile_id,
    };
  }

  function readProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const state = settings.read();
    const profile = findByName(state, name);
    if (!profile) throw notFound(name);
    return { name, profile: concealSecrets(asProjectAgent(state, profile), request, secrets) };
  }

  async function saveProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const received = await readBody(request, z.record(z.string(), z.unknown()));
    // The default kind comes first so that a kind in the body replaces it. It must be set before
    // the next check, which decides by the kind which fields are foreign.
    const draft = { agent_kind: "velquin", ...received };
    const foreign = foreignFields(draft);
    if (foreign.length > 0) {
      throw new ApiError(
        422,
        `A profile of the kind "${draft.agent_kind}" can't have ${foreign.join(", ")}.`,
      );
    }
    checkWholeNumbers(agentSettingsSchema, draft);
    settings.update((state) => {
      const stored = findByName(state, name);
      const isIdTaken = state.agent_profiles.some(({ id }) => id === received.id);
      // Secrets are sealed against the profile in the form in which `readProfile` shows it, since
      // that is what a client edits and sends back.
      const shown = stored && asProjectAgent(state, stored);
      // The id, name and revision come after the spread, so the body can't set them freely. A
      // stored profile keeps its id; a new one gets the id from the body unless another profile
      // has it, and otherwise a random one. Revision 3 becomes 4, and a new profile starts at 1.
      const profile = agentProfileSchema.safeParse({
        ...sealSecrets(draft, { fields: secretFields.agentProfile, stored: shown, secrets }),
        id: stored?.id ?? (isIdTaken ? null : received.id) ?? randomUUID(),
        name,
        revision: (stored?.revision ?? 0) + 1,
      });
      if (!profile.success) throw new ApiError(422, z.prettifyError(profile.error));
      putItem(state.agent_profiles, "name", profile.data);
    });
    return { name, message: "Agent profile saved." };
  }

  async function renameProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const body = await readBody(request, z.object({ new_name: z.string().nullish() }).nullable());
    const newName = body?.new_name;
    if (!newName) throw new ApiError(422, "new_name is required");
    settings.update((state) => {
      const profile = findByName(state, name);
      if (!profile) throw notFound(name);
      // Renaming to the same name is no conflict. The id goes along unchanged, so an active
      // profile stays active under its new name.
      if (newName !== name && findByName(state, newName)) {
        throw new ApiError(409, `Agent profile '${newName}' already exists`);
      }
      removeItem(state.agent_profiles, "name", name);
      state.agent_profiles.push({ ...profile, name: newName });
    });
    return { name: newName, message: "Agent profile renamed." };
  }

  function activateProfile({ params }: ApiRequest) {
    const { id = "" } = params;
    settings.update((state) => {
      // Here the 404 quotes the id, as that is all the caller has given.
      if (!state.agent_profiles.some((profile) => profile.id === id)) throw notFound(id);
      state.active_agent_profile_id = id;
    });
    return { id, message: "Agent profile activated.", agent_settings_applied: false };
  }

  function deleteProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    settings.update((state) => {
      // Must be worked out before the removal, after which the name can no longer be found. If
      // "default" itself is the active one that goes, no replacement is found and the active id
      // becomes null.
      const isActive = findByName(state, name)?.id === state.active_agent_profile_id;
      removeItem(state.agent_profiles, "name", name);
      // Without an active agent, no conversation would start.
      if (isActive) state.active_agent_profile_id = findByName(state, "default")?.id ?? null;
    });
    return { name, message: "Agent profile deleted." };
  }

  return [
    jsonRoute("GET", "/api/agent-profiles", listProfiles),
    jsonRoute("GET", "/api/agent-profiles/:name", readProfile),
    jsonRoute("POST", "/api/agent-profiles/:name", saveProfile),
    jsonRoute("DELETE", "/api/agent-profiles/:name", deleteProfile),
    jsonRoute("POST", "/api/agent-profiles/:name/rename", renameProfile),
    jsonRoute("POST", "/api/agent-profiles/:id/activate", activateProfile),
  ];
}

const notFound = (name: string) => new ApiError(404, `Agent profile '${name}' not found`);

const findByName = (state: StoredSettings, name: string) =>
  state.agent_profiles.find((profile) => profile.name === name);

/**
 * Takes over chosen fields only, so the rest of a profile stays out of the list. The kind "acp"
 * brings its own server and no LLM profile, hence the null.
 */
function summarize(profile: AgentProfile): AgentProfileSummary {
  const { id, name, revision, agent_kind, mcp_server_refs } = profile;
  const common = { id, name, agent_kind, revision, mcp_server_refs };
  if (profile.agent_kind === "acp") {
    return { ...common, llm_profile_ref: null, acp_server: profile.acp_server };
  }
  const { llm_profile_ref, meta_profile_ref, enable_classify_and_switch_llm_tool } = profile;
  return { ...common, llm_profile_ref, meta_profile_ref, enable_classify_and_switch_llm_tool };
}
