import { REHEARSAL_MODEL } from "../agent/rehearsal/rehearsed-reply.ts";
import { toolCatalogue } from "../agent/tools/tool-catalogue.ts";
import { ApiError, type Route } from "../http/route.ts";
import { jsonRoute } from "../http/json-route.ts";

/** True for those that are known to work well. */
const models = new Map([
  ["anthropic/claude-3.5", false],
  ["anthropic/claude-sonnet-4-20250514", false],
  ["anthropic/claude-sonnet-4-5-20250929", true],
  ["anthropic/claude-haiku-4-5-20251001", false],
  ["anthropic/claude-opus-4-5-20251101", true],
  ["anthropic/claude-opus-4-8", true],
  ["openai/gpt-3.5-turbo", false],
  ["openai/gpt-5.5", true],
  ["openai/gpt-4o", false],
  ["openai/gpt-4o-mini", false],
  ["velquin/claude-sonnet-4-20250514", false],
  ["velquin/claude-sonnet-4-5-20250929", true],
  ["velquin/claude-haiku-4-5-20251001", false],
  ["velquin/claude-opus-4-5-20251101", true],
  ["openai/gpt-5.6-sol", true],
  ["openai/gpt-6-astra", true],
  ["velquin/deepseek-v4-flash", true],
  ["velquin/glm-5.2", true],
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

export const catalogueRoutes: Route[] = [
  jsonRoute("GET", "/api/tools/catalog", () => ({ tools: toolCatalogue })),
  jsonRoute("GET", "/api/llm/models", () => ({ models: [...models.keys()] })),
  jsonRoute("GET", "/api/llm/models/verified", () => ({ models: verifiedModels })),
  jsonRoute("GET", "/api/llm/providers", () => ({ providers: [...providers] })),
  // Nothing can be installed yet.
  jsonRoute("GET", "/api/plugins/installed", () => ({ plugins: [] })),
  jsonRoute("GET", "/api/llm/balance", () => {
    throw new ApiError(404, "No provider here tells a balance");
  }),
];
