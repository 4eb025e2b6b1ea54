/*
 * Builds the tool with which the agent changes its own model. The profiles are read once, when the
 * tool is built: the same list goes into the description and is checked again in `run`, since the
 * schema accepts any string as a name.
 */
import { z } from "zod";
import type { AgentSession } from "../agent-session.ts";
import { defineTool, type Tool } from "./tool.ts";

/** Lets the agent change its model, where its profile leaves it a choice. */
export function switchLlm({ llmProfiles }: AgentSession): Tool[] {
  const names = llmProfiles.available();
  // With fewer than two profiles there is nothing to switch to, so the tool isn't offered.
  if (names.length < 2) return [];
  const tool = defineTool({
    name: "SwitchLLMTool",
    kind: "SwitchLLM",
    description: `Lets another language model go on with this conversation. Use it when the user asks for it, or when the work is beyond you. The LLM profiles: ${names.join(", ")}.`,
    harmless: true,
    input: z.object({
      profile_name: z.string(),
      reason: z.string().describe("Why, in a few words for the user"),
    }),
    run({ profile_name, reason }) {
      if (!names.includes(profile_name)) {
        throw new Error(`This agent may not use an LLM profile "${profile_name}".`);
      }
      const active_model = llmProfiles.switchTo(profile_name);
      return { text: `Now ${active_model} goes on.`, profile_name, reason, active_model };
    },
  });
  return [tool];
}
