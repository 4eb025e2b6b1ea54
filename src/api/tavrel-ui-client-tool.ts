import type { ClientToolDefinition } from "@velquin/agent-server-client";
import { TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";

/** Lets the agent switch the panel beside the chat to what the user should see. */
export const TAVREL_UI_CLIENT_TOOL: ClientToolDefinition = {
  name: TAVREL_UI_CLIENT_TOOL_NAME,
  description: `\
The user works with you in Agent Tavrel: a chat panel on the left and a panel with tabs on the right (files, terminal, browser, vscode, planner, tasklist). This tool drives the panel on the right.

The user does not see the files you write, terminal output or the browser unless you switch the panel to the right tab. Call this tool every time you finish work that the user should look at.

Choose the call by what you did last; the first that fits wins:
- One file written or changed, of any language or size: command "navigate_to_file" with the file's workspace-relative path.
- Something that can be previewed (HTML page, image, SVG, PDF, Markdown report): "show_preview" with that file.
- Several files in one logical step: "open_tab" with tab "files". It shows a diff when the workspace has uncommitted changes.
- A long-running terminal command, or output worth inspecting: "open_tab" with tab "terminal".
- A page that you browsed and the user should see: first get the browser's state with a screenshot after your last browser action, then "open_tab" with tab "browser". Navigating alone updates only the address, and the tab would show no screenshot.

Call ${TAVREL_UI_CLIENT_TOOL_NAME} before you write the chat summary of the change. One call for each logical step; do not repeat it for the same file or tab in one turn.`,
  parameters: {
    type: "object",
    additionalProperties: false,
    properties: {
      command: {
        type: "string",
        enum: ["navigate_to_file", "open_tab", "show_preview"],
        description: "UI command to dispatch.",
      },
      path: {
        type: "string",
        description:
          "Workspace-relative file path. Required for navigate_to_file and show_preview; ignored otherwise.",
      },
      tab: {
        type: "string",
        enum: ["files", "browser", "vscode", "terminal", "planner", "tasklist"],
        description: "Tab to open. Required for open_tab; ignored otherwise.",
      },
    },
    required: ["command"],
  },
  annotations: {
    readOnlyHint: true,
    destructiveHint: false,
    idempotentHint: true,
    openWorldHint: false,
  },
};
