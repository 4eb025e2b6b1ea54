/*
 * Finds skill installs by the success line that a terminal command prints, and derives the
 * workspace from the path in it. Each event is read once and its result cached, then the results
 * are merged by workspace and skill.
 */
import type { ObservationEvent } from "@velquin/agent-server-client";
import type { ConversationEvent, Stored } from "#/types/conversation-event.ts";
import { isBashObservationEvent } from "#/utils/conversations/event-guards.ts";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";

export type SkillInstall = { eventId: string; skillName: string; workspacePath: string };

/**
 * The `m` flag lets the line stand anywhere in the output, but it has to fill that line from its
 * start. Only the first such line of an output is read.
 */
const INSTALLED = /^✅ Successfully installed '([^']+)' to (.+)$/m;

/** Long outputs are searched once, however often the events change. */
const installsByEvent = new WeakMap<ConversationEvent, SkillInstall | null>();

function readInstall(event: Stored<ObservationEvent>): SkillInstall | null {
  const match = INSTALLED.exec(joinTextParts(event.observation.content));
  if (!match) return null;
  const [, skillName = "", target = ""] = match;
  const suffix = `/.agents/skills/${skillName}`;
  // Brings both path styles to one form: `C:\project\.agents\skills\test\` becomes
  // `C:/project/.agents/skills/test`, and cutting off the suffix leaves `C:/project`.
  const path = target.replaceAll("\\", "/").replace(/\/+$/, "");
  // A path that is nothing but the suffix would leave an empty workspace.
  if (!path.endsWith(suffix) || path === suffix) return null;
  return { eventId: event.id, skillName, workspacePath: path.slice(0, -suffix.length) };
}

/** Skills that the agent has put into a workspace. A repeated one counts with its last time. */
export function findSkillInstalls(events: Iterable<ConversationEvent>): SkillInstall[] {
  const installs = new Map<string, SkillInstall>();
  for (const event of events) {
    if (!isBashObservationEvent(event)) continue;
    let install = installsByEvent.get(event);
    // Undefined means not read yet, while null means read without a find, which must not be
    // searched again.
    if (install === undefined) {
      install = readInstall(event);
      installsByEvent.set(event, install);
    }
    if (!install) continue;
    const key = `${install.workspacePath}::${install.skillName}`;
    // Setting an existing key would keep its old place in the map. Deleting it first moves the
    // repeated install to the end.
    installs.delete(key);
    installs.set(key, install);
  }
  return [...installs.values()];
}
