import { SKILLS_CATALOG } from "@velquin/extensions/skills";
import { expandTemplateText } from "#/utils/automations/expand-template.ts";
import type { SetupFormValues } from "./setup-form.ts";
import type { SetupManifestEntry } from "./setup-manifest.ts";

/** The command of the skill that sets the automation up. */
export const findAutomationCommand = ({
  id,
  skill = id,
}: Pick<SetupManifestEntry, "id" | "skill">): string | null =>
  SKILLS_CATALOG.find(({ name }) => name === skill)?.triggers?.[0] ?? null;

/** What an agent is asked first that sets the automation up. */
export function buildSetupAgentMessage(entry: SetupManifestEntry, values: SetupFormValues): string {
  const message = expandTemplateText(entry.setup.message ?? "", {
    form: values,
    automation: entry,
  });
  return [findAutomationCommand(entry), message].filter(Boolean).join("\n\n");
}
