import { z } from "zod";
import type { ToolDescription } from "@velquin/agent-server-client";
import type { AgentSession } from "../agent-session.ts";
import type { Tool } from "./tool.ts";

/** What every call may tell besides the arguments of its tool. A slip in it is no reason to refuse. */
export const CallInput = z.looseObject({
  summary: z
    .string()
    .optional()
    .catch(undefined)
    .describe("What this step does: a few words for the user, in the user's language"),
  security_risk: z
    .enum(["LOW", "MEDIUM", "HIGH"])
    .optional()
    .catch(undefined)
    .describe(
      "LOW: reads, or changes only the workspace. MEDIUM: reaches beyond it. HIGH: may destroy data or disclose secrets.",
    ),
});

/** The tools as the model gets to see them. */
export function describeTools(
  tools: readonly Tool[],
  request: AgentSession["request"],
): ToolDescription[] {
  const { summary, security_risk } = z.toJSONSchema(CallInput, { io: "input" }).properties ?? {};
  const asksModel =
    "security_analyzer" in request && request.security_analyzer?.kind === "LLMSecurityAnalyzer";
  return tools.map(({ name, description, parameters }) => ({
    type: "function",
    function: {
      name,
      description,
      parameters: {
        ...parameters,
        properties: {
          ...(parameters.properties as Record<string, unknown> | undefined),
          summary,
          ...(asksModel && { security_risk }),
        },
      },
    },
  }));
}
