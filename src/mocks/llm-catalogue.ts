/*
 * Answers which models, providers and security analyzers there are to choose from. The lists of
 * ids are kept by hand; on load each model id is split into a catalogue entry, and the providers
 * are gathered from those entries. The handlers give out this data in several shapes: whole ids,
 * names grouped by provider, or items that a query can filter. Nothing here changes between
 * requests.
 */
import type { ServerInfo } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";

/**
 * Each id must be a provider, a slash and a name. The order here carries through to the catalogue
 * and the providers.
 */
const MODELS = [
  "anthropic/claude-3.5",
  "anthropic/claude-sonnet-4-20250514",
  "anthropic/claude-sonnet-4-5-20250929",
  "anthropic/claude-haiku-4-5-20251001",
  "anthropic/claude-opus-4-5-20251101",
  "anthropic/claude-opus-4-8",
  "openai/gpt-3.5-turbo",
  "openai/gpt-5.5",
  "openai/gpt-4o",
  "openai/gpt-4o-mini",
  "velquin/claude-sonnet-4-20250514",
  "velquin/claude-sonnet-4-5-20250929",
  "velquin/claude-haiku-4-5-20251001",
  "velquin/claude-opus-4-5-20251101",
  "openai/gpt-5.6-sol",
  "openai/gpt-6-astra",
  "velquin/deepseek-v4-flash",
  "velquin/glm-5.2",
  "sambanova/Meta-Llama-3.1-8B-Instruct",
];
/**
 * Ids must match those in `MODELS` exactly: one that is missing there never reaches the catalogue.
 */
const VERIFIED_MODELS = new Set([
  "anthropic/claude-sonnet-4-5-20250929",
  "anthropic/claude-opus-4-5-20251101",
  "anthropic/claude-opus-4-8",
  "openai/gpt-5.5",
  "openai/gpt-5.6-sol",
  "openai/gpt-6-astra",
  "velquin/claude-sonnet-4-5-20250929",
  "velquin/claude-opus-4-5-20251101",
  "velquin/deepseek-v4-flash",
  "velquin/glm-5.2",
]);
/** Costs nothing, and is offered first. */
const FREE_MODEL = "velquin/glm-5.2";
/**
 * Independent of `PROVIDERS`. `mistral` has no model above, so the provider search does not list
 * it, while `sambanova` is listed there as unverified.
 */
const VERIFIED_PROVIDERS = [
  "velquin",
  "anthropic",
  "openai",
  "mistral",
  "gemini",
  "deepseek",
  "moonshot",
  "minimax",
];
const SECURITY_ANALYZERS = ["llm", "none"];

const CATALOGUE = MODELS.map((id) => {
  // The first slash divides: `openai/gpt-4o` has it at 6, giving `openai` and `gpt-4o`. Later
  // slashes would stay in the name. Without one the index is -1, and the provider would be the id
  // less its last character.
  const slash = id.indexOf("/");
  return {
    provider: id.slice(0, slash),
    name: id.slice(slash + 1),
    verified: VERIFIED_MODELS.has(id),
    free: id === FREE_MODEL,
    default: id === FREE_MODEL,
  };
});
/**
 * A Set keeps the order of first appearance: anthropic, openai, velquin, sambanova.
 */
const PROVIDERS = [...new Set(CATALOGUE.map(({ provider }) => provider))];

/**
 * The added `Record` lets the object hold fields that `ServerInfo` does not declare.
 */
const SERVER_INFO: ServerInfo & Record<string, unknown> = {
  uptime: 0,
  idle_time: 0,
  version: "1.64.0",
  capabilities: [
    "conversation_configuration_additions_v1",
    "conversation_mcp_install_v1",
    "conversation_model_router_routes_v1",
  ],
  usable_tools: ["terminal", "file_editor", "task_tracker", "browser_tool_set"],
  agents: ["VelquinAgent"],
  default_agent: "VelquinAgent",
  models: MODELS,
  security_analyzers: SECURITY_ANALYZERS,
};

/** What the query of a cloud's catalogue asks for. */
function search<Item extends { name: string; verified: boolean }>(items: Item[], request: Request) {
  const query = new URL(request.url).searchParams;
  // Without a query the text is empty, which matches every name. Names carry no provider, so
  // searching models for `sambanova` finds nothing.
  const text = query.get("query")?.toLowerCase() ?? "";
  // Three cases: absent keeps both kinds, `true` keeps the verified, and any other value keeps the
  // unverified.
  const verified = query.get("verified__eq");
  const found = items.filter(
    (item) =>
      item.name.toLowerCase().includes(text) &&
      (verified === null || item.verified === (verified === "true")),
  );
  // A null `next_page_id` goes with the whole result being in one page.
  return HttpResponse.json({ items: found, next_page_id: null });
}

export const llmCatalogueHandlers = [
  http.get("*/server_info", () => HttpResponse.json(SERVER_INFO)),
  http.get("*/api/llm/models", () => HttpResponse.json({ models: MODELS })),
  http.get("*/api/llm/models/verified", () => {
    const verified = CATALOGUE.filter((model) => model.verified);
    // Providers left without a verified model, such as `sambanova`, are dropped rather than shown
    // with an empty list.
    const models = Object.fromEntries(
      PROVIDERS.map((provider) => [
        provider,
        verified.filter((model) => model.provider === provider).map(({ name }) => name),
      ]).filter(([, names]) => names?.length),
    );
    return HttpResponse.json({ models });
  }),
  http.get("*/api/llm/providers", () => HttpResponse.json({ providers: PROVIDERS })),
  http.get("*/api/options/models", () =>
    HttpResponse.json({
      models: MODELS,
      verified_models: ["claude-opus-4-5-20251101", "claude-sonnet-4-5-20250929"],
      verified_providers: VERIFIED_PROVIDERS,
      default_model: "openai/gpt-5.6-sol",
    }),
  ),
  http.get("*/api/options/security-analyzers", () => HttpResponse.json(SECURITY_ANALYZERS)),
  http.get("*/api/v1/config/providers/search", ({ request }) =>
    search(
      PROVIDERS.map((name) => ({ name, verified: VERIFIED_PROVIDERS.includes(name) })),
      request,
    ),
  ),
  http.get("*/api/v1/config/models/search", ({ request }) => {
    // Absent means all providers. Unlike the text search, this comparison is exact and minds upper
    // and lower case.
    const provider = new URL(request.url).searchParams.get("provider__eq");
    return search(
      CATALOGUE.filter((model) => provider === null || model.provider === provider),
      request,
    );
  }),
];
