/*
 * Writes a transcript as Markdown, with a little HTML for timestamps and for tool calls that
 * unfold. Rows come from the shared builder, and each becomes a few lines, where an empty string
 * stands for a blank line. Message text keeps its Markdown, while its angle brackets and
 * ampersands are escaped.
 */
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { fenceCodeBlock } from "../steps/details-text.ts";
import { buildTranscriptRows, type TranscriptRow } from "./build-transcript-rows.ts";
import {
  collapse,
  escapeHtml,
  formatTime,
  getTranscriptTitle,
  type TranscriptOptions,
} from "./transcript-texts.ts";

/** The end of a link's name before a target that would run something, with the backslashes before it. */
const UNSAFE_LINK = /(?<!\\)(\\*)\](?=(?:\(|:)\s*(?:&lt;)?\s*(?:javascript|data|vbscript)\\?:)/gi;

/** Leaves Markdown as it is, but no markup, and no link that would run something. */
const escapeMarkdown = (text: string): string =>
  text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replace(UNSAFE_LINK, (end, slashes: string) =>
      slashes.length % 2 === 0 ? `${slashes}\\]` : end,
    );

/** What was cut off inside of a code block would make code of all that follows. */
function closeCodeBlock(text: string): string {
  // Holds the fence of the block that is open, or nothing. A block closes on the same character,
  // at least as many times, with nothing after it: inside "```", neither "~~~" nor "```js" ends
  // it. A text that stops after "```js" gets a closing "```" on a new line.
  let open = "";
  for (const [, fence = "", rest = ""] of text.matchAll(/^ {0,3}(`{3,}|~{3,})(.*)$/gm)) {
    if (!open) open = fence;
    else if (fence.startsWith(open) && !rest.trim()) open = "";
  }
  return open ? `${text}\n${open}` : text;
}

/**
 * Markdown's own marks are escaped too, so "a_b" becomes "a\_b" and the title prints literally.
 */
const escapeTitle = (title: string): string =>
  escapeMarkdown(title.replace(/[\\`*_[\]]/g, String.raw`\$&`));

function writeRow(row: TranscriptRow, includeTimestamps: boolean): string[] {
  const stamp = includeTimestamps ? `<sub>${escapeHtml(formatTime(row.timestamp))}</sub>` : "";
  const prefix = stamp && `${stamp}\n\n`;
  switch (row.kind) {
    case "message": {
      const author =
        row.author === "user" ? I18nKey.TRANSCRIPT_EXPORT$USER : I18nKey.CHAT_INTERFACE$ASSISTANT;
      return [`## ${i18n.t(author)}`, "", prefix + closeCodeBlock(escapeMarkdown(row.content)), ""];
    }
    case "error": {
      // Each line needs its own mark, or a blank line would end the quote.
      const lines = row.content.split("\n").map((line) => `> ${escapeMarkdown(line)}`);
      return [`## ${i18n.t(I18nKey.COMMON$ERROR)}`, "", prefix + lines.join("\n"), ""];
    }
    case "note":
      return [`> **${escapeHtml(row.summary)}**`, "", prefix + escapeMarkdown(row.content), ""];
    case "tool": {
      const tool = escapeHtml(i18n.t(I18nKey.TRANSCRIPT_EXPORT$TOOL));
      const name = `<strong>${tool}:</strong> ${escapeHtml(row.summary)}`;
      if (!row.details) return [`<p>${name}${stamp && `<br>${stamp}`}</p>`, ""];
      // The blank line after the summary ends the HTML block, so that the fence below it is read
      // as Markdown.
      return [
        "<details>",
        `<summary>${name}</summary>`,
        "",
        prefix + fenceCodeBlock(row.details, "text"),
        "",
        "</details>",
        "",
      ];
    }
  }
}

export function writeTranscriptMarkdown(
  events: readonly ConversationEvent[],
  options: TranscriptOptions,
): string {
  const model = collapse(options.model);
  const label = i18n.t(I18nKey.TRANSCRIPT_EXPORT$MODEL);
  const lines = [
    `# ${escapeTitle(getTranscriptTitle(options))}`,
    "",
    ...(model ? [`**${label}:** ${escapeMarkdown(model)}`, ""] : []),
    ...buildTranscriptRows(events, options).flatMap((row) =>
      writeRow(row, options.includeTimestamps),
    ),
  ];
  // Rows end with blank lines; trimming leaves exactly one newline at the end.
  return `${lines.join("\n").trim()}\n`;
}
