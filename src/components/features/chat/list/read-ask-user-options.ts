/*
 * Turns the options field of a tool record into label and consequence pairs: anything but an array
 * counts as no options, and entries that aren't records are dropped.
 */
import type { ToolRecord } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

export type AskUserOption = { label: string; consequence: string };

/** The answers that the agent offers with its question. */
export const readAskUserOptions = ({ options }: ToolRecord): AskUserOption[] =>
  (Array.isArray(options) ? options : []).filter(isRecord).map(({ label, consequence }) => ({
    label: readText(label),
    consequence: readText(consequence),
  }));
