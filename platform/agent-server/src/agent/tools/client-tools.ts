import { z } from "zod";
import type { ClientToolDefinition, ToolRecord } from "@velquin/agent-server-client";
import { defineTool, type Tool } from "./tool.ts";

/** A tool that the page carries out: the call reaches it as an event, and nothing waits for it. */
export function clientTool(
  definition: Pick<ClientToolDefinition, "name" | "description" | "parameters"> & {
    annotations?: Partial<ClientToolDefinition["annotations"]>;
  },
): Tool {
  const { name, description, parameters, annotations } = definition;
  const observation: ToolRecord = {
    kind: "ClientToolObservation",
    is_error: false,
    content: [{ type: "text", text: "Dispatched to the client." }],
  };
  return {
    name,
    description,
    parameters,
    harmless: annotations?.readOnlyHint === true,
    runsAlone: false,
    prepare: (input) => ({
      action: { ...input, kind: `ClientAction_${name}` },
      run: () => Promise.resolve(observation),
    }),
  };
}

/** The tool that drove the page before pages declared their own. Older conversations name it. */
export const tavrelUi = defineTool({
  name: "tavrel_ui",
  kind: "TavrelUI",
  description: "Shows the user a file or a tab of the panel beside the conversation.",
  harmless: true,
  input: z.object({
    command: z.enum(["navigate_to_file", "open_tab", "show_preview"]),
    path: z.string().optional(),
    tab: z.enum(["files", "browser", "vscode", "terminal", "planner", "tasklist"]).optional(),
  }),
  run: ({ command }) => ({
    text: `UI command '${command}' dispatched to the Agent Tavrel frontend.`,
  }),
});
