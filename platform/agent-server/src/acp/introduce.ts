import { join } from "node:path";
import { z } from "zod";
import { writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import type { AgentSession, NewEvent } from "../agent/agent-session.ts";

const Skills = z.array(
  z.object({ name: z.string(), content: z.string(), description: z.string().nullish() }),
);

/** The first event of a conversation whose agent brings its own instructions and tools. */
export async function introductionEvent(session: AgentSession, folder: string): Promise<NewEvent> {
  const { request } = session;
  const suffix =
    "agent" in request ? null : request.agent_launch_additions?.system_message_suffix_append;
  const secrets = Object.keys(await session.secrets()).map((name) => `${name}: <secret-hidden>`);
  const context = [
    suffix,
    offerSkills(request, folder),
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
function offerSkills(request: AgentSession["request"], folder: string): string | null {
  const given = "agent" in request ? null : request.agent_launch_additions?.skills;
  const skills = Skills.safeParse(given).data ?? [];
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
