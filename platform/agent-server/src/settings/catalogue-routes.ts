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
]);

const providers = new Set<string>();
const verifiedModels: Record<string, string[]> = {};
for (const [id, isVerified] of models) {
  const [provider = "", name = ""] = id.split("/");
  providers.add(provider);
  if (isVerified) (verifiedModels[provider] ??= []).push(name);
}

/** Not usable is what the agent of this server has no tool for. */
const tools = [
  {
    name: "terminal",
    description: "Run shell commands in a persistent terminal.",
    in_default_set: true,
    usable: true,
  },
  {
    name: "file_editor",
    description: "View, create and edit files.",
    in_default_set: true,
    usable: true,
  },
  {
    name: "task_tracker",
    description: "Plan and track multi-step work.",
    in_default_set: true,
    usable: true,
  },
  {
    name: "browser_tool_set",
    description: "Browse and interact with web pages.",
    in_default_set: true,
    usable: false,
  },
  {
    name: "switch_llm",
    description: "Switch to another configured LLM mid-conversation.",
    in_default_set: true,
    usable: false,
  },
  {
    name: "task_tool_set",
    description: "Delegate work to sub-agents.",
    in_default_set: false,
    usable: false,
  },
  {
    name: "glob",
    description: "Find files by glob pattern.",
    in_default_set: false,
    usable: true,
  },
  {
    name: "grep",
    description: "Search file contents with regular expressions.",
    in_default_set: false,
    usable: true,
  },
].map((tool) => ({ ...tool, user_selectable: true }));

const unavailable = (feature: string) => () => {
  throw new ApiError(501, `${feature} is not available yet`);
};

const subscription = "/api/llm/subscription/openai";
const signIn = unavailable("Signing in with an OpenAI subscription");

export const catalogueRoutes: Route[] = [
  jsonRoute("GET", "/api/tools/catalog", () => ({ tools })),
  jsonRoute("GET", "/api/llm/models", () => ({ models: [...models.keys()] })),
  jsonRoute("GET", "/api/llm/models/verified", () => ({ models: verifiedModels })),
  jsonRoute("GET", "/api/llm/providers", () => ({ providers: [...providers] })),
  // Nothing can be installed yet.
  jsonRoute("GET", "/api/plugins/installed", () => ({ plugins: [] })),
  jsonRoute("GET", "/api/llm/balance", () => {
    throw new ApiError(404, "No provider here tells a balance");
  }),
  jsonRoute("GET", `${subscription}/status`, signIn),
  jsonRoute("GET", `${subscription}/models`, signIn),
  jsonRoute("POST", `${subscription}/device/start`, signIn),
  jsonRoute("POST", `${subscription}/device/poll`, signIn),
  jsonRoute("POST", `${subscription}/logout`, signIn),
];
