import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { AgentSession, NewEvent } from "../agent/agent-session.ts";
import { skillsOf } from "../agent/skills-of.ts";
import { describeMachine } from "../agent/system-prompt.ts";
import { makePrivateFolder } from "../settings/private-folder.ts";

/** The first event of a conversation whose agent brings its own instructions and tools. */
export async function introductionEvent(session: AgentSession, folder: string): Promise<NewEvent> {
  const { request } = session;
  const suffix =
    "agent" in request ? null : request.agent_launch_additions?.system_message_suffix_append;
  const context = [suffix, offerSkills(request, folder), await describeMachine(session)];
  return {
    kind: "SystemPromptEvent",
    source: "agent",
    system_prompt: {
      type: "text",
      text: "This agent has its own instructions and tools. When it begins, it is also told this:",
    },
    dynamic_context: { type: "text", text: context.filter(Boolean).join("\n\n") },
    tools: [],
  };
}

/** It can't call our tool for skills, but reads files. */
function offerSkills(request: AgentSession["request"], folder: string): string | null {
  const skills = skillsOf(request);
  if (skills.length === 0) return null;
  const skillFolder = join(folder, "skills");
  makePrivateFolder(skillFolder);
  const lines = skills.map(({ name, description, content }, index) => {
    const file = join(skillFolder, `${index + 1}.md`);
    writeFileSync(file, content, { mode: 0o600 });
    return `- ${name}: ${description ?? ""} (${file})`;
  });
  return `<SKILLS>\nRead the file of a skill before you do what it is about.\n${lines.join("\n")}\n</SKILLS>`;
}
