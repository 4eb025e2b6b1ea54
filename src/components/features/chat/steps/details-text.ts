import type { SecurityRisk } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { cutText } from "#/utils/conversations/tool-record.ts";

// The Markdown pieces of which the details of steps are made.

/** So much of a text is shown until the reader asks for more. */
export const DETAILS_CUT_LENGTH = 1000;

export const cutDetailsText = (text: string, mark?: string) =>
  cutText(text, DETAILS_CUT_LENGTH, mark);

function getLongestBacktickRun(text: string): number {
  let longest = 0;
  for (const [run] of text.matchAll(/`+/g)) longest = Math.max(longest, run.length);
  return longest;
}

/** A block that no fence inside the text can close. */
export function fenceCodeBlock(text: string, language = ""): string {
  const fence = "`".repeat(Math.max(3, getLongestBacktickRun(text) + 1));
  return `${fence}${language}\n${text}\n${fence}`;
}

/** Code in a line that no backtick inside the text can end. */
export function inlineCodeSpan(text: string): string {
  const ticks = "`".repeat(getLongestBacktickRun(text) + 1);
  const space = text.startsWith("`") || text.endsWith("`") ? " " : "";
  return `${ticks}${space}${text}${space}${ticks}`;
}

export function stringifyDetailValue(value: unknown): string {
  if (value == null) return "";
  return typeof value === "string" ? value : JSON.stringify(value, null, 2);
}

/** No line of JSON can be a fence, so three backticks always do. */
export const formatEventJson = (event: unknown) =>
  `\`\`\`json\n${stringifyDetailValue(event)}\n\`\`\``;

export function getSecurityRiskKey(risk: SecurityRisk): string {
  switch (risk) {
    case "LOW":
      return I18nKey.SECURITY$LOW_RISK;
    case "MEDIUM":
      return I18nKey.SECURITY$MEDIUM_RISK;
    case "HIGH":
      return I18nKey.SECURITY$HIGH_RISK;
    default:
      return I18nKey.SECURITY$UNKNOWN_RISK;
  }
}

/** Whether the user should be told of the risk of a command. */
export const isWorthWarning = (risk: SecurityRisk) => risk === "HIGH" || risk === "MEDIUM";
