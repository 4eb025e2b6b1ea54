/*
 * Builds the event that opens a conversation with an agent that has instructions of its own. It
 * gathers a suffix from the request, a list of skills and the names of the secrets, and joins what
 * there is with blank lines. The skills are written to files on the way, so building the event
 * also changes the disk.
 */
import { join } from "node:path";
import { writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import type { AgentSession, NewEvent } from "../agent/agent-session.ts";
import { type AgentSkill, listSkills, tellSkill } from "../agent/skills.ts";

const INVITATION = "Read the file of a skill before you do what it is about.";

/** The first event of a conversation whose agent brings its own instructions and tools. */
export async function introductionEvent(session: AgentSession, folder: string): Promise<NewEvent> {
  const { request } = session;
  const suffix =
    "agent" in request ? null : request.agent_launch_additions?.system_message_suffix_append;
  // Just the names are told; the values stay out of the event.
  const secrets = Object.keys(await session.secrets()).map((name) => `${name}: <secret-hidden>`);
  // Parts that are null, empty or false are filtered out below.
  const context = [
    suffix,
    offerSkills(await session.skills(), folder),
    secrets.length > 0 &&
      `You have these secrets as environment variables:\n<CUSTOM_SECRETS>\n${secrets.join("\n")}\n</CUSTOM_SECRETS>`,
  ];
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
function offerSkills(skills: AgentSkill[], folder: string): string {
  const skillFolder = join(folder, "skills");
  makePrivateFolder(skillFolder);
  return listSkills(skills, INVITATION, (skill) => {
    // Files are numbered by place, from 1.md on, so a skill's name needn't be fit for a path.
    const file = join(skillFolder, `${skills.indexOf(skill) + 1}.md`);
    writeFileSync(file, tellSkill(skill), { mode: 0o600 });
    return ` (${file})`;
  });
}
