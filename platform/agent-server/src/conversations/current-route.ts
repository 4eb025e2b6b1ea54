import type { ModelRoute, ModelRouter } from "@velquin/agent-server-client";

/**
 * The LLM profile that was chosen since the conversation began: by the user, who goes first, or by
 * the agent or its router.
 */
export function currentRoute({
  routes,
  selection,
  last_route_name,
}: ModelRouter): ModelRoute | undefined {
  const name = selection.mode === "manual" ? selection.manual_route_name : last_route_name;
  return routes.find((route) => route.name === name);
}
