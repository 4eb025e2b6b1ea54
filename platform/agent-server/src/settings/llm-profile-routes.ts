/*
 * Lists, reads, saves, tries out, renames, activates and deletes LLM profiles over HTTP. Secrets
 * are sealed before a config is stored and concealed when one is read. The active profile exists
 * twice, in the list and as `agent_settings.llm`, so a handler that changes its config or name
 * calls `activate` afterwards to bring the second up to date. Changes happen inside
 * `settings.update`, where the checks that need the state come before the first write.
 */
import { z } from "zod";
import type { LlmProfileValidation } from "@velquin/agent-server-client";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";
import {
  concealSecrets,
  replaceSecrets,
  sealSecrets,
} from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import {
  findLlmConfig,
  isKeySet,
  renameLlmReferences,
  toModelAccess,
  withConnection,
} from "./llm-profiles.ts";
import { llmConfigSchema, type StoredSettings } from "./stored-settings.ts";
import { validateModel } from "./validate-model.ts";
import { secretFields } from "./secret-fields.ts";

/**
 * A body without `llm` gets an empty config and so fails the check for a model, which has a
 * clearer message than the schema.
 */
const saveSchema = z.object({
  llm: llmConfigSchema.default({}),
  include_secrets: z.boolean().default(true),
});

const modelMissing = "Profile requires llm.model";

/** The sentences are made for conversations. Whoever tries a profile out has it before their eyes. */
function withoutWay(verdict: LlmProfileValidation): LlmProfileValidation {
  if (verdict.valid) return verdict;
  // "Enter one in its LLM profile." becomes "Enter one."
  const message = verdict.error.message.replace(/ (in|into) (the|its) LLM profile\./, ".");
  return { valid: false, error: { ...verdict.error, message } };
}

export function llmProfileRoutes(
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
  /** Where nobody is shown the stored secrets, a save without one leaves it as it is. */
  { keepsSecrets = false } = {},
): Route[] {
  function listProfiles() {
    const state = settings.read();
    const profiles = state.llm_profiles.map((profile) => {
      // Connections are filled in first, so the address and `api_key_set` tell what a request
      // would use, not just what the profile itself holds.
      const config = withConnection(state, profile.config);
      const { model = null, base_url = null } = config;
      return { name: profile.name, model, base_url, api_key_set: isKeySet(config, secrets) };
    });
    return { profiles, active_profile: state.active_llm_profile };
  }

  // The config is shown without what its connection adds, while `api_key_set` counts that too: a
  // profile may hold no key and still be ready for use.
  function readProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const state = settings.read();
    const config = state.llm_profiles.find((profile) => profile.name === name)?.config;
    if (!config) throw notFound(name);
    return {
      name,
      // Who edits the profile saves all of it. What its connection has stays there.
      config: {
        ...concealSecrets(config, request, secrets, null),
        // The form shows their names.
        extra_headers: concealSecrets(config.extra_headers, request, secrets),
      },
      api_key_set: isKeySet(withConnection(state, config), secrets),
    };
  }

  async function saveProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    // Null has to pass the schema to get the 400 of the next line.
    const body = await readBody(request, saveSchema.nullable());
    if (!body) throw new ApiError(400, "Empty body");
    const { llm, include_secrets } = body;
    if (!llm.model?.trim()) throw new ApiError(400, modelMissing);
    settings.update((state) => {
      const stored = state.llm_profiles.find((profile) => profile.name === name)?.config;
      // Null and left out count the same here. The stored value takes their place, or undefined if
      // the profile is new.
      const left = keepsSecrets ? secretFields.llm.filter((field) => llm[field] == null) : [];
      const kept = Object.fromEntries(left.map((field) => [field, stored?.[field]]));
      const config = sealSecrets(
        { ...llm, ...kept },
        { fields: secretFields.llm, stored, secrets },
      );
      // Without `include_secrets` even a secret that was kept above is stored as null.
      putItem(state.llm_profiles, "name", {
        name,
        config: include_secrets ? config : replaceSecrets(config, () => null),
      });
      // The name belongs to a profile again and must no longer lead to the one that once gave it
      // up.
      delete state.former_llm_profile_names[name];
      // The agent settings would else go on with the config from before the save.
      if (state.active_llm_profile === name) activate(state, name);
    });
    return { name, message: `Profile '${name}' saved` };
  }

  // Stores nothing. What is wrong with the config comes back as a verdict with `valid: false`, not
  // as a failed request.
  async function validateProfile(request: ApiRequest): Promise<LlmProfileValidation> {
    const { llm } = await readBody(request, saveSchema);
    if (!llm.model?.trim()) {
      return { valid: false, error: { type: "invalid_model", message: modelMissing } };
    }
    // Whoever saves such a profile may sign in later.
    if (llm.auth_type === "subscription") return { valid: true };
    const state = settings.read();
    const stored = state.llm_profiles.find(({ name }) => name === request.params.name)?.config;
    const config = sealSecrets(llm, { fields: secretFields.llm, stored, secrets });
    try {
      const access = toModelAccess(config, state, secrets);
      // Access is null for a rehearsed model, which has no endpoint to ask.
      return access ? withoutWay(await validateModel(access, request.signal)) : { valid: true };
    } catch (error) {
      // `toModelAccess` throws a 422 where the configuration lacks something, which is a verdict
      // on the profile. Other errors are none and go on to the caller.
      if (!(error instanceof ApiError && error.status === 422)) throw error;
      const { message } = error;
      return withoutWay({ valid: false, error: { type: "LLMConfigurationError", message } });
    }
  }

  async function renameProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    const { new_name } = await readBody(request, z.object({ new_name: z.string().default("") }));
    const newName = new_name.trim();
    settings.update((state) => {
      const profile = state.llm_profiles.find((candidate) => candidate.name === name);
      if (!profile) throw notFound(name);
      if (!newName) throw new ApiError(400, "new_name is required");
      // The same name again is let through and is no conflict with itself.
      if (newName !== name && state.llm_profiles.some((other) => other.name === newName)) {
        throw new ApiError(409, `Profile '${newName}' already exists`);
      }
      // Removing and pushing moves the profile to the end of the list.
      removeItem(state.llm_profiles, "name", name);
      state.llm_profiles.push({ ...profile, name: newName });
      renameLlmReferences(state, name, newName);
      // Has to follow the push, since `activate` looks the new name up and throws a 404 if it
      // isn't there.
      if (state.active_llm_profile === name) activate(state, newName);
    });
    return { name: newName, message: `Profile '${name}' renamed to '${newName}'` };
  }

  function activateProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    settings.update((state) => activate(state, name));
    return {
      name,
      message: `Profile '${name}' activated and applied to current settings`,
      llm_applied: true,
    };
  }

  function deleteProfile(request: ApiRequest) {
    const { name = "" } = request.params;
    settings.update((state) => {
      removeItem(state.llm_profiles, "name", name);
      // `agent_settings.llm` stays as it is: the agent keeps its model, though no profile counts
      // as active.
      if (state.active_llm_profile === name) state.active_llm_profile = null;
    });
    return { name, message: `Profile '${name}' deleted` };
  }

  return [
    jsonRoute("GET", "/api/profiles", listProfiles),
    jsonRoute("GET", "/api/profiles/:name", readProfile),
    jsonRoute("POST", "/api/profiles/:name", saveProfile, 201),
    jsonRoute("DELETE", "/api/profiles/:name", deleteProfile),
    jsonRoute("POST", "/api/profiles/:name/validate", validateProfile),
    jsonRoute("POST", "/api/profiles/:name/rename", renameProfile),
    jsonRoute("POST", "/api/profiles/:name/activate", activateProfile),
  ];
}

const notFound = (name: string) => new ApiError(404, `Profile '${name}' not found`);

/**
 * Takes the config with its connection filled in. The lookup comes before both writes, so an
 * unknown name changes neither.
 */
function activate(state: StoredSettings, name: string) {
  const config = findLlmConfig(state, name);
  if (!config) throw notFound(name);
  state.active_llm_profile = name;
  state.agent_settings.llm = config;
}
