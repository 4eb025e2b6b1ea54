import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { REHEARSAL_MODEL } from "../agent/rehearsal/rehearsed-reply.ts";
import { toolCatalogue } from "../agent/tools/tool-catalogue.ts";
import { isKeySet, toModelAccess, withConnection } from "./llm-profiles.ts";
import { readBalance } from "./read-balance.ts";
import type { StoredSettings } from "./stored-settings.ts";

/** True for those that are known to work well. */
const models = new Map([
  ["anthropic/claude-haiku-4-5-20251001", false],
  ["anthropic/claude-opus-4-5-20251101", true],
  ["anthropic/claude-opus-4-8", true],
  ["openai/gpt-5.5", true],
  ["openai/gpt-4o", false],
  ["openai/gpt-4o-mini", false],
  ["openai/gpt-5.6-sol", true],
  ["openai/gpt-6-astra", true],
  ["sambanova/Meta-Llama-3.1-8B-Instruct", false],
  // Needs no key, so that everything else can be tried at once.
  [REHEARSAL_MODEL, false],
]);

const providers = new Set<string>();
const verifiedModels: Record<string, string[]> = {};
for (const [id, isVerified] of models) {
  const [provider = "", name = ""] = id.split("/");
  providers.add(provider);
  if (isVerified) (verifiedModels[provider] ??= []).push(name);
}

export const catalogueRoutes = (
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
  { hasBrowser }: { hasBrowser: boolean },
): Route[] => [
  jsonRoute("GET", "/api/tools/catalog", () => ({ tools: toolCatalogue({ hasBrowser }) })),
  jsonRoute("GET", "/api/llm/models", () => ({ models: [...models.keys()] })),
  jsonRoute("GET", "/api/llm/models/verified", () => ({ models: verifiedModels })),
  jsonRoute("GET", "/api/llm/providers", () => ({ providers: [...providers] })),
  jsonRoute("GET", "/api/llm/balance", () => {
    const state = settings.read();
    const llm = withConnection(state, state.agent_settings.llm);
    return readBalance(isKeySet(llm, secrets) ? toModelAccess(llm, state, secrets) : null);
  }),
];
