/*
 * Checks a draft automation and returns its errors as a list, which is empty if none are found.
 * validateDraftBody looks at the name and prompt and hands the trigger to validateTrigger. That
 * compares a schedule with the shortest allowed interval, or event patterns with the types that
 * the source delivers. What it cannot judge, such as another form of schedule or an unknown
 * source, passes without an error.
 */
import type { AutomationTrigger, DraftValidationError } from "#/types/automation.ts";
import { ofType } from "#/utils/data/of-type.ts";
import {
  DATA_CENTER_EVENT_TYPES,
  MOCK_AUTOMATION_CAPABILITIES,
} from "./automation-capabilities.ts";

/** The sources whose events this deployment reads by itself, with what it can make of them. */
const SOURCES: Partial<Record<string, { name: string; delivered: string[] }>> = {
  github: {
    name: "GitHub",
    delivered: [
      "check_run",
      "check_suite",
      "issue_comment",
      "issues",
      "pull_request_review",
      "pull_request",
      "push",
      "release",
      "status",
      "workflow_run",
    ],
  },
  jira_dc: { name: "Jira Data Center", delivered: DATA_CENTER_EVENT_TYPES.jira_dc },
  bitbucket_data_center: {
    name: "Bitbucket Data Center",
    delivered: DATA_CENTER_EVENT_TYPES.bitbucket_data_center,
  },
};

/** Known for "every minute" and "every N minutes" alone. */
function cronIntervalSeconds(schedule: string): number | null {
  const match = /^\*(?:\/(\d+))? \* \* \* \*$/.exec(schedule.trim());
  return match && Number(match[1] ?? 1) * 60;
}

/** Whether the whole text fits a pattern with "*", "?", "[set]" and "[!set]". */
function globMatches(pattern: string, text: string): boolean {
  // The first character of a set may be a "]".
  const source = pattern.replaceAll(/\*+|\[(?:![^]|[^!])[^\]]*\]|[^]/g, (part) => {
    // A run of stars means the same as one. The set "[^]" also takes line breaks, which "." would
    // not.
    if (part.startsWith("*")) return "[^]*";
    if (part === "?") return "[^]";
    if (part.length === 1) return part.replace(/[\\^$.*+?()[\]{}|/]/, String.raw`\$&`);
    const isNegated = part[1] === "!";
    // Cuts off the brackets and the "!", then escapes what a RegExp would read otherwise within a
    // set. The "-" stays bare, so ranges work: "[!a-c]*" ends up as "[^a-c][^]*".
    const set = part.slice(isNegated ? 2 : 1, -1).replaceAll(/[\\[\]^]/g, String.raw`\$&`);
    return `[${isNegated ? "^" : ""}${set}]`;
  });
  try {
    // The anchors keep "pull" from fitting "pull_request", while "pull*" does fit.
    return new RegExp(`^${source}$`).test(text);
  } catch {
    // A range whose ends are reversed.
    return false;
  }
}

export function validateTrigger(
  trigger: AutomationTrigger | null | undefined,
): DraftValidationError[] {
  if (trigger?.type === "cron") {
    const interval = cronIntervalSeconds(trigger.schedule ?? "");
    const { minIntervalSeconds = 0 } = MOCK_AUTOMATION_CAPABILITIES.triggers.cron ?? {};
    if (interval === null || interval >= minIntervalSeconds) return [];
    const message = `Minimum interval for this deployment is ${minIntervalSeconds / 60} minutes.`;
    return [{ field: "trigger.schedule", code: "interval_too_short", message }];
  }
  if (trigger?.type !== "event" || !trigger.on) return [];
  const id = trigger.source || "github";
  const source = SOURCES[id];
  if (!source) return [];
  return [trigger.on]
    .flat()
    .filter((key) => {
      // A GitHub key may have more after a dot, which the delivered types lack:
      // "pull_request.opened" is compared as "pull_request". The message still names the whole
      // key.
      const pattern = id === "github" ? key.replace(/\.[^]*/, "") : key;
      return !source.delivered.some((type) => globMatches(pattern, type));
    })
    .map((key) => ({
      field: "trigger.on",
      code: "event_type_not_delivered",
      message: `This deployment cannot parse '${key}' events from ${source.name}.`,
    }));
}

export function validateDraftBody(
  endpoint: string,
  { name, prompt, trigger }: Record<string, unknown>,
): DraftValidationError[] {
  // The value is trimmed, so a text of blanks counts as missing.
  const require = (field: string, value: unknown, message: string) =>
    ofType("string", value)?.trim() ? [] : [{ field, code: "value_error", message }];
  return [
    ...require("name", name, "A name is required."),
    // A script needs none.
    ...(endpoint === "/v1" ? [] : require("prompt", prompt, "A prompt is required.")),
    ...validateTrigger(trigger as AutomationTrigger | undefined),
  ];
}
