import { AUTOMATION_CATALOG } from "@velquin/extensions/automations";
import { SKILLS_CATALOG } from "@velquin/extensions/skills";
import {
  type AutomationCatalogEntry,
  isAutomationCatalogEntry,
} from "#/utils/automations/automation-catalogue.ts";

const candidates: unknown[] = Array.isArray(AUTOMATION_CATALOG) ? AUTOMATION_CATALOG : [];

/** The ready-made automations that come with the page. */
export const AUTOMATION_ENTRIES: readonly AutomationCatalogEntry[] =
  candidates.filter(isAutomationCatalogEntry);

/** What begins a conversation that sets the automation up. Agents read it, so it is never translated. */
export function getAutomationLaunchPrompt({ id, name, skill }: AutomationCatalogEntry): string {
  const command = SKILLS_CATALOG.find((candidate) => candidate.name === (skill ?? id))
    ?.triggers?.[0];
  return command ?? `Set up the ${name} automation`;
}
