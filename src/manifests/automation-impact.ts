/*
 * Words the count of completed runs with the singular or plural text of the automation's template,
 * or gives null where no fitting text exists.
 */
import { formatNumber } from "#/i18n/format-number.ts";
import type { Automation } from "#/types/automation.ts";
import { fillPlaceholders } from "#/utils/data/fill-placeholders.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { findTemplateOfAutomation } from "./automation-templates.ts";
import { ManifestChecker } from "./manifest-checker.ts";

const COUNT = "{{count}}";

function isCountCopy(value: unknown): value is string {
  // Once the count placeholder is taken out, no "{{" may remain, as nothing else would be filled
  // in.
  return new ManifestChecker().copy(value, "") && !value.replaceAll(COUNT, "").includes("{{");
}

/** What the runs that ended well have done, in the words of the ready-made automation. */
export function getAutomationImpactLabel(
  automation: Automation,
  count: number | null | undefined,
): string | null {
  const impact = findTemplateOfAutomation(automation)?.impact;
  // A count of zero gives no label either.
  if (!count || !isRecord(impact) || impact.basis !== "completed-runs") return null;
  const { one, other } = impact;
  // The plural must show the number; the singular may do without it.
  if (!isCountCopy(one) || !isCountCopy(other) || !other.includes(COUNT)) return null;
  return fillPlaceholders(count === 1 ? one : other, { count: formatNumber(count) });
}
