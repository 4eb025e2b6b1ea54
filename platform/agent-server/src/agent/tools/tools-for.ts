/*
 * Puts together the tools of one session from its request, profile, skills and project. Tools from
 * the selectable list depend on the profile; the others are added by conditions of their own,
 * whatever the profile selects.
 */
import type { AgentSession } from "../agent-session.ts";
import { isAutomationRun } from "../automation-run.ts";
import { clientTool, tavrelUi } from "./client-tools.ts";
import { askUser, finish, finishAutomation, invokeSkill, think } from "./conversation-tools.ts";
import { planningFileEditor } from "./file-editor.ts";
import { projectTools } from "./project-tools.ts";
import { routeTask } from "./route-task.ts";
import { glob, grep } from "./search.ts";
import type { Tool } from "./tool.ts";
import { selectableTools } from "./tool-catalogue.ts";

/** What the agent of a conversation can do. */
export async function toolsFor(session: AgentSession): Promise<Tool[]> {
  const { request, profile } = session;
  const skills = await session.skills();
  const skillTools = skills.length > 0 ? [invokeSkill(skills)] : [];
  // Such a request gets a fixed set with neither the terminal nor the full file editor, and the
  // profile's selection isn't consulted.
  if ("agent" in request) return [glob, grep, planningFileEditor, ...skillTools];
  // Stays undefined without a list in the profile, and then `in_default_set` decides. An empty
  // list is a choice too: it selects none of them.
  const chosen = profile?.tools?.map(({ name }) => name);
  return [
    ...selectableTools
      .filter(({ name, in_default_set }) => chosen?.includes(name) ?? in_default_set)
      .flatMap(({ give }) => give(session)),
    think,
    ...(session.runTask ? [askUser] : []),
    isAutomationRun(session) ? finishAutomation : finish,
    ...skillTools,
    ...projectTools(session),
    ...(profile?.enable_classify_and_switch_llm_tool ? [routeTask] : []),
    ...(request.tool_module_qualnames?.tavrel_ui ? [tavrelUi] : []),
    ...request.client_tools.map(clientTool),
  ];
}
