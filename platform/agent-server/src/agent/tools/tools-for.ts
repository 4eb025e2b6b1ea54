import type { AgentSession } from "../agent-session.ts";
import { skillsOf } from "../skills-of.ts";
import { clientTool, tavrelUi } from "./client-tools.ts";
import { askUser, finish, invokeSkill, think } from "./conversation-tools.ts";
import { fileEditor, planningFileEditor } from "./file-editor.ts";
import { glob, grep } from "./search.ts";
import { taskTracker } from "./task-tracker.ts";
import { terminal } from "./terminal.ts";
import type { Tool } from "./tool.ts";

/** What the agent of a conversation can do. */
export function toolsFor({ request }: Pick<AgentSession, "request">): Tool[] {
  const skills = skillsOf(request);
  const skillTools = skills.length > 0 ? [invokeSkill(skills)] : [];
  if ("agent" in request) return [glob, grep, planningFileEditor, ...skillTools];
  return [
    terminal,
    fileEditor,
    taskTracker,
    grep,
    glob,
    think,
    askUser,
    finish,
    ...skillTools,
    ...(request.tool_module_qualnames?.tavrel_ui ? [tavrelUi] : []),
    ...request.client_tools.map(clientTool),
  ];
}
