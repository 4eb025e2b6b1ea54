import { z } from "zod";
import type { ToolDescription } from "@velquin/agent-server-client";
import { isRecord } from "../../../../server-kit/src/json/is-record.ts";
import { isTooDeep } from "../../../../server-kit/src/json/is-too-deep.ts";
import type { AgentSession } from "../agent-session.ts";
import type { Tool } from "./tool.ts";

/** What every call may tell besides the arguments of its tool. A slip in it is no reason to refuse. */
const Remarks = z.object({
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

const remarkSchemas = z.toJSONSchema(Remarks, { io: "input" }).properties ?? {};

/** Tools from elsewhere may have an argument of the same name, which then is no remark. */
const isRemark = ({ parameters }: Tool, name: string) =>
  name in Remarks.shape && !(isRecord(parameters.properties) && name in parameters.properties);

/** Parts the remarks of a call from what its tool gets. */
export function readCall(tool: Tool, text: string) {
  const given = z.record(z.string(), z.unknown()).parse(JSON.parse(text || "{}"));
  if (isTooDeep(given)) throw new Error("The arguments are nested too deeply.");
  const remarks = Object.entries(given).filter(([name]) => isRemark(tool, name));
  const input = Object.entries(given).filter(([name]) => !isRemark(tool, name));
  return { ...Remarks.parse(Object.fromEntries(remarks)), input: Object.fromEntries(input) };
}

/** The tools as the model gets to see them. */
export function describeTools(
  tools: readonly Tool[],
  request: AgentSession["request"],
): ToolDescription[] {
  const asksModel =
    "security_analyzer" in request && request.security_analyzer?.kind === "LLMSecurityAnalyzer";
  const remarks = Object.entries(remarkSchemas);
  const isWanted = (tool: Tool, name: string) =>
    isRemark(tool, name) && (name !== "security_risk" || (asksModel && !tool.harmless));
  return tools.map((tool) => ({
    type: "function",
    function: {
      name: tool.name,
      description: tool.description,
      parameters: {
        ...tool.parameters,
        properties: {
          ...(tool.parameters.properties as Record<string, unknown> | undefined),
          ...Object.fromEntries(remarks.filter(([name]) => isWanted(tool, name))),
        },
      },
    },
  }));
}
