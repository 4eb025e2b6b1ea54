/*
 * Lists the tools that a profile can switch on or off, and serves two callers from that one list.
 * `toolCatalogue` turns it into plain entries that describe the choice, while code that holds a
 * session calls `give` to get the tools themselves. One entry can yield several tools or none.
 */
import type { ToolCatalogEntry } from "@velquin/agent-server-client";
import type { AgentSession } from "../agent-session.ts";
import { browserTools } from "./browser.ts";
import { fileEditor } from "./file-editor.ts";
import { glob, grep } from "./search.ts";
import { switchLlm } from "./switch-llm.ts";
import { task } from "./task.ts";
import { taskTracker } from "./task-tracker.ts";
import { terminal } from "./terminal.ts";
import type { Tool } from "./tool.ts";

/**
 * The first three fields are typed after the client's catalogue entry, so the two can't drift
 * apart.
 */
type Selectable = Pick<ToolCatalogEntry, "name" | "description" | "in_default_set"> & {
  /**
   * An empty array means that this session can't have the tool, even though it was selected.
   */
  give: (session: AgentSession) => Tool[];
};

/** What an agent profile can give an agent, or leave out. */
export const selectableTools: Selectable[] = [
  {
    name: "terminal",
    description: "Run shell commands.",
    in_default_set: true,
    give: () => [terminal],
  },
  {
    name: "file_editor",
    description: "View, create and edit files.",
    in_default_set: true,
    give: () => [fileEditor],
  },
  {
    name: "task_tracker",
    description: "Plan and track multi-step work.",
    in_default_set: true,
    give: () => [taskTracker],
  },
  {
    name: "browser_tool_set",
    description: "Browse and interact with web pages.",
    in_default_set: true,
    give: browserTools,
  },
  {
    name: "switch_llm",
    description: "Switch to another configured LLM mid-conversation.",
    in_default_set: true,
    give: switchLlm,
  },
  {
    name: "task_tool_set",
    description: "Delegate work to sub-agents.",
    in_default_set: false,
    // Without `runTask` the session has no way to start another agent, so nothing is offered.
    give: ({ runTask }) => (runTask ? [task(runTask)] : []),
  },
  {
    name: "glob",
    description: "Find files by glob pattern.",
    in_default_set: false,
    give: () => [glob],
  },
  {
    name: "grep",
    description: "Search file contents with regular expressions.",
    in_default_set: false,
    give: () => [grep],
  },
];

export function toolCatalogue({ hasBrowser }: { hasBrowser: boolean }): ToolCatalogEntry[] {
  // `usable` compares functions by identity: the browser entry must hold `browserTools` itself,
  // because wrapped in an arrow function it would count as usable without a browser.
  return selectableTools.map(({ name, description, in_default_set, give }) => ({
    name,
    description,
    in_default_set,
    usable: give !== browserTools || hasBrowser,
    user_selectable: true,
  }));
}
