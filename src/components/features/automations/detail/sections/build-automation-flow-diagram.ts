/*
 * Writes an automation as Mermaid flowchart text: trigger, an optional filter with a branch for
 * ignored events, action and result. The describing functions pick the words, and formatFlowLabel
 * turns them into quoted labels before they are put between the brackets of a node. The node names
 * A, F, X and W, R only link the lines with each other and are not shown.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { Automation } from "#/types/automation.ts";
import { isContinueConversationTrigger } from "#/utils/automations/automation-state.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import { joinEventKeys } from "#/utils/automations/join-event-keys.ts";

const MAX_LABEL_LENGTH = 48;

function formatFlowLabel(text: string): string {
  // Each statement of the diagram has a line of its own, so a line break within a source or
  // command must become a space.
  const label = text.replace(/\s+/g, " ").trim();
  // Cut before the quotes are replaced, so that the limit counts what is seen and no "#quot;" is
  // split. A text of 49 characters becomes 47 and the ellipsis, 48 in all; one of 48 stays whole.
  const shown =
    label.length > MAX_LABEL_LENGTH ? `${label.slice(0, MAX_LABEL_LENGTH - 1)}…` : label;
  // A bare quote would end the label early; Mermaid shows the entity as a quote.
  return `"${shown.replaceAll('"', "#quot;")}"`;
}

/** Figures would turn around behind words that are read from the right. */
const keepOrder = (text: string): string => `\u2068${text}\u2069`;

function describeFlowTrigger({ trigger }: Automation, t: TFunction, language: string): string {
  if (trigger.type !== "event") {
    const schedule = keepOrder(describeSchedule(trigger, t, language) ?? "");
    return t(I18nKey.AUTOMATIONS$FLOW$SCHEDULE, { schedule });
  }
  const event = t(I18nKey.AUTOMATIONS$FLOW$EVENT, { source: trigger.source ?? "" });
  const keys = joinEventKeys(trigger.on);
  // The keys are left out where there are none or where they are just "*", as they wouldn't narrow
  // anything down. With "a" and "b" the label ends in "(a, b)".
  return keys && keys !== "*" ? `${event} (${keys})` : event;
}

function describeFlowAction(automation: Automation, t: TFunction): string {
  // The order decides: a trigger that continues a conversation wins over a prompt, and a prompt
  // over the command. An empty prompt counts as none.
  if (isContinueConversationTrigger(automation)) return t(I18nKey.AUTOMATIONS$FLOW$CONTINUE);
  if (automation.prompt) return t(I18nKey.AUTOMATIONS$FLOW$RUN_PROMPT);
  return t(I18nKey.AUTOMATIONS$FLOW$RUN_COMMAND, { command: automation.entrypoint ?? "" });
}

/** The way from the trigger to the result, in the language of diagrams. */
export function buildAutomationFlowDiagram(
  automation: Automation,
  t: TFunction,
  language: string,
): string {
  const { trigger } = automation;
  const label = (key: I18nKey) => formatFlowLabel(t(key));
  const action = formatFlowLabel(describeFlowAction(automation, t));
  // A filter matters for events alone, and an empty one draws no branch.
  const isFiltered = trigger.type === "event" && Boolean(trigger.filter);
  return [
    "flowchart LR",
    `  A([${formatFlowLabel(describeFlowTrigger(automation, t, language))}])`,
    ...(isFiltered
      ? [
          `  A --> F{{${label(I18nKey.AUTOMATIONS$FLOW$MATCHES_FILTER)}}}`,
          `  F -.->|${label(I18nKey.AUTOMATIONS$FLOW$NO)}| X[${label(I18nKey.AUTOMATIONS$FLOW$IGNORED)}]`,
          `  F --> W[${action}]`,
        ]
      : [`  A --> W[${action}]`]),
    `  W --> R[${label(I18nKey.AUTOMATIONS$FLOW$RESULT)}]`,
  ].join("\n");
}
