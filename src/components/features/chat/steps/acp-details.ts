/*
 * Builds the Markdown details of an ACP tool call: its input, its diffs and its output, in this
 * order. The content of the event is first read into diffs and texts, and what has neither shape
 * is dropped. Whether there are diffs then decides how much of the raw input and raw output is
 * still shown. Each part is an empty string when it has nothing to say, and the last step leaves
 * those out.
 */
import type { AcpToolCallEvent } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  cutDetailsText,
  fenceCodeBlock,
  inlineCodeSpan,
  stringifyDetailValue,
} from "./details-text.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { stripAnsi } from "#/utils/data/strip-ansi.ts";

type AcpDiff = { type: "diff"; path: string; oldText: string; newText: string };
type AcpText = { type: "text"; text: string; language: string };

/** A text that is one whole fenced block gives what is inside, and its language. */
function parseFencedText(text: string): { text: string; language: string } {
  const trimmed = text.trim();
  // Without a match the three defaults are empty strings, and the empty fence then skips the block
  // below. The language is whatever follows the backticks on their line, as long as it holds no
  // backtick.
  const [opening = "", fence = "", language = ""] = /^(`{3,})([^`\n]*)\n/.exec(trimmed) ?? [];
  const end = trimmed.length - fence.length;
  if (fence && end >= opening.length && trimmed.endsWith(fence)) {
    const body = trimmed.slice(opening.length, end).replace(/\n$/, "");
    // The added newline also finds a fence at the very start of the body. Two blocks in a row, one
    // holding 1 and one holding 2, begin and end with a fence as well, but the body between has
    // fences of its own, so the text stays whole.
    const isOneBlock = !`\n${body}`.includes(`\n${fence}`);
    if (isOneBlock) return { text: body, language: language.trim() };
  }
  return { text: trimmed, language: "" };
}

/**
 * Reads one item of unknown shape, or gives null when it is no diff and has no text that isn't
 * blank.
 */
export function readContentItem(item: unknown): AcpDiff | AcpText | null {
  if (!isRecord(item)) return null;
  if (item.type === "diff") {
    // The camelCase names are read only when the snake_case ones are undefined. An old text that
    // is null or absent is allowed and becomes empty, so the diff consists of added lines.
    const { path, old_text: oldText = item.oldText, new_text: newText = item.newText } = item;
    const isDiff =
      typeof path === "string" &&
      typeof newText === "string" &&
      (oldText == null || typeof oldText === "string");
    return isDiff ? { type: "diff", path, oldText: oldText ?? "", newText } : null;
  }
  const { content } = item;
  if (item.type !== "content" || !isRecord(content)) return null;
  let text = "";
  if (content.type === "text") text = readText(content.text);
  if (content.type === "resource" && isRecord(content.resource)) {
    text = readText(content.resource.text);
  }
  return text.trim() ? { type: "text", ...parseFencedText(text) } : null;
}

/**
 * A null item becomes an empty array, which flatMap removes. Content that is no array counts as
 * empty.
 */
const getAcpContentItems = ({ content }: AcpToolCallEvent): (AcpDiff | AcpText)[] =>
  (Array.isArray(content) ? content : []).flatMap((item) => readContentItem(item) ?? []);

function formatDiff({ path, oldText, newText }: AcpDiff): string {
  const prefixLines = (prefix: string, text: string) =>
    text
      ? text
          .replace(/\n$/, "")
          .split("\n")
          .map((line) => prefix + line)
      : [];
  // The old lines all stand before the new ones, without a comparison: "1\n" and "2\n3\n" give "-
  // 1", "+ 2", "+ 3". One final newline is dropped first, or a bare prefix would follow as an
  // extra line.
  const lines = [...prefixLines("- ", oldText), ...prefixLines("+ ", newText)];
  // The text is cut before it is fenced, so the closing fence survives.
  return `${inlineCodeSpan(path)}\n${fenceCodeBlock(cutDetailsText(lines.join("\n")), "diff")}`;
}

function formatInput({ tool_kind, raw_input }: AcpToolCallEvent, hasDiffs: boolean): string {
  // Comes before the check for diffs: a command is shown even beside them, other input is not.
  if (tool_kind === "execute" && isRecord(raw_input) && typeof raw_input.command === "string") {
    return `Command: ${inlineCodeSpan(raw_input.command)}`;
  }
  const input = hasDiffs ? "" : stringifyDetailValue(raw_input);
  return input.trim() && `Input:\n${fenceCodeBlock(input, "json")}`;
}

function formatOutput(event: AcpToolCallEvent, texts: AcpText[], hasDiffs: boolean): string {
  const { is_error, raw_output, status } = event;
  const heading = is_error ? "**Error:**" : "Output:";
  // Texts in the content take the place of the raw output, which is then not read at all.
  if (texts.length > 0) {
    const blocks = texts.map(({ text, language }) =>
      fenceCodeBlock(cutDetailsText(stripAnsi(text)), language),
    );
    return `${heading}\n${blocks.join("\n\n")}`;
  }
  const output = cutDetailsText(stripAnsi(stringifyDetailValue(raw_output)).trim());
  // A diff tells what was done. And a call that still runs has not ended without output.
  const isRunning = status === "pending" || status === "in_progress";
  // Beside a diff, output shows only if it is an error with text. Without one, it is left out only
  // while the call runs and has none yet; a call that ended without output gets the placeholder.
  if (hasDiffs ? !is_error || !output : isRunning && !output) return "";
  return `${heading}\n${fenceCodeBlock(output || i18n.t(I18nKey.OBSERVATION$COMMAND_NO_OUTPUT))}`;
}

export function getAcpToolCallDetailsText(event: AcpToolCallEvent): string {
  const items = getAcpContentItems(event);
  const diffs = items.filter((item) => item.type === "diff");
  const texts = items.filter((item) => item.type === "text");
  const hasDiffs = diffs.length > 0;
  return [
    formatInput(event, hasDiffs),
    ...diffs.map(formatDiff),
    formatOutput(event, texts, hasDiffs),
  ]
    .filter(Boolean)
    .join("\n\n");
}
