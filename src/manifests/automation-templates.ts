import { AUTOMATION_CATALOG } from "@velquin/extensions/automations";
import type { Automation } from "#/types/automation.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const textOrNull = (value: unknown): string | null => (isFilledText(value) ? value : null);

/** The ready-made automation from which this one was set up. */
export function findTemplateOfAutomation({
  preset_metadata,
}: Pick<Automation, "preset_metadata">): Record<string, unknown> | null {
  const template = preset_metadata?.template;
  const id = isRecord(template) ? textOrNull(template.id) : null;
  const catalog: unknown = AUTOMATION_CATALOG;
  if (!id || !Array.isArray(catalog)) return null;
  return catalog.filter(isRecord).find((entry) => entry.id === id) ?? null;
}

/** What its publisher says of it, in words and as the text of a diagram. */
export function getAutomationTemplateSummary(automation: Automation) {
  const entry = findTemplateOfAutomation(automation);
  return entry
    ? { description: textOrNull(entry.description), diagram: textOrNull(entry.diagram) }
    : null;
}
