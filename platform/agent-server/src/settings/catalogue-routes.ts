/*
 * Answers what can be chosen for an agent, its tools, models and providers, and what balance is
 * left for the model in use. The lists of models and providers are fixed when the module loads;
 * the balance is worked out from the stored settings at each request.
 */
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { REHEARSAL_MODEL } from "../agent/rehearsal/rehearsed-reply.ts";
import { toolCatalogue } from "../agent/tools/tool-catalogue.ts";
import { KNOWN_MODEL_IDS } from "../models/known-models.ts";
import { isKeySet, toModelAccess, withConnection } from "./llm-profiles.ts";
import { readBalance } from "./read-balance.ts";
import type { StoredSettings } from "./stored-settings.ts";

const MODELS = [
  ...KNOWN_MODEL_IDS,
  "sambanova/Meta-Llama-3.1-8B-Instruct",
  // Needs no key, so that everything else can be tried at once.
  REHEARSAL_MODEL,
];

/** These are known to work well. */
const VERIFIED_MODELS = {
  anthropic: ["claude-opus-4-8", "claude-opus-4-5"],
  openai: ["gpt-6-astra", "gpt-5.6-sol", "gpt-5.5"],
};

/**
 * Each id needs a slash: without one `indexOf` gives -1, and the slice would merely drop the last
 * character.
 */
const PROVIDERS = [...new Set(MODELS.map((id) => id.slice(0, id.indexOf("/"))))];

export const catalogueRoutes = (
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
  { hasBrowser }: { hasBrowser: boolean },
): Route[] => [
  jsonRoute("GET", "/api/tools/catalog", () => ({ tools: toolCatalogue({ hasBrowser }) })),
  jsonRoute("GET", "/api/llm/models", () => ({ models: MODELS })),
  jsonRoute("GET", "/api/llm/models/verified", () => ({ models: VERIFIED_MODELS })),
  jsonRoute("GET", "/api/llm/providers", () => ({ providers: PROVIDERS })),
  jsonRoute("GET", "/api/llm/balance", () => {
    const state = settings.read();
    // The key may stand in the connection, and `isKeySet` looks only at the configuration it is
    // given.
    const llm = withConnection(state, state.agent_settings.llm);
    // Asking first keeps a missing key from ending in the 422 of `toModelAccess`.
    return readBalance(isKeySet(llm, secrets) ? toModelAccess(llm, state, secrets) : null);
  }),
];
