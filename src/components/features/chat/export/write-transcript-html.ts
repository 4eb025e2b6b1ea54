/*
 * Writes a transcript as one self-contained HTML page. The shared row builder supplies the rows,
 * each is turned into markup according to its kind, and the page is put around them with its
 * stylesheet inline. Texts from the conversation are escaped at the point where they enter the
 * markup.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { buildTranscriptRows, type TranscriptRow } from "./build-transcript-rows.ts";
import transcriptStyle from "./transcript.css?raw";
import {
  collapse,
  escapeHtml,
  formatTime,
  getTranscriptTitle,
  type TranscriptOptions,
} from "./transcript-texts.ts";

/** The reader may open the file anywhere: nothing in it runs, and it fetches nothing. */
const POLICY = "default-src 'none'; style-src 'unsafe-inline'; img-src data:";

/**
 * Heading and content are escaped here, but `classes` and `time` go in as they are, so callers
 * must pass finished markup.
 */
const section = (classes: string, heading: string, time: string, content: string): string =>
  `<section class="${classes}">
  <header><h2>${escapeHtml(heading)}</h2>${time}</header>
  <div class="content">${escapeHtml(content)}</div>
</section>`;

function writeRow(row: TranscriptRow, includeTimestamps: boolean): string {
  // Escaped because formatTime hands back a timestamp it can't read unchanged.
  const stamp = escapeHtml(formatTime(row.timestamp));
  const time = includeTimestamps ? `<time datetime="${stamp}">${stamp}</time>` : "";
  switch (row.kind) {
    case "message": {
      const author =
        row.author === "user" ? I18nKey.TRANSCRIPT_EXPORT$USER : I18nKey.CHAT_INTERFACE$ASSISTANT;
      return section(`message ${row.author}`, i18n.t(author), time, row.content);
    }
    case "error":
      return section("message error", i18n.t(I18nKey.COMMON$ERROR), time, row.content);
    case "note":
      return `<aside class="note">
  <header><strong>${escapeHtml(row.summary)}</strong>${time}</header>
  ${row.content && `<div class="content">${escapeHtml(row.content)}</div>`}
</aside>`;
    case "tool": {
      const tool = escapeHtml(i18n.t(I18nKey.TRANSCRIPT_EXPORT$TOOL));
      const name = `<span><strong>${tool}:</strong> ${escapeHtml(row.summary)}</span>${time}`;
      // Without details there is nothing to unfold, so a plain line replaces the details element.
      if (!row.details) return `<div class="tool-summary">${name}</div>`;
      return `<details>
  <summary>${name}</summary>
  <pre>${escapeHtml(row.details)}</pre>
</details>`;
    }
  }
}

export function writeTranscriptHtml(
  events: readonly ConversationEvent[],
  options: TranscriptOptions,
): string {
  // Escaped once, for both the title element and the heading.
  const title = escapeHtml(getTranscriptTitle(options));
  const model = collapse(options.model);
  const label = escapeHtml(i18n.t(I18nKey.TRANSCRIPT_EXPORT$MODEL));
  const language = i18n.resolvedLanguage ?? i18n.language ?? "en";
  const rows = buildTranscriptRows(events, options).map((row) =>
    writeRow(row, options.includeTimestamps),
  );
  // The policy blocks everything by default, so the styles have to be inline and images can only
  // come from data URLs.
  return `<!doctype html>
<html lang="${escapeHtml(language)}">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <meta http-equiv="Content-Security-Policy" content="${POLICY}">
  <title>${title}</title>
  <style>
${transcriptStyle}  </style>
</head>
<body>
  <main>
    <h1>${title}</h1>
    ${model && `<p class="model"><strong>${label}:</strong> ${escapeHtml(model)}</p>`}
${rows.join("\n")}
  </main>
</body>
</html>
`;
}
