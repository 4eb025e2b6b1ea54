import type { MarkdownIt } from "markdown-it";
import { MARKDOWN_ALERT_VARIANTS } from "./markdown-alert-variants.ts";

const KINDS = MARKDOWN_ALERT_VARIANTS.map(({ kind }) => kind).join("|");
const MARKER = new RegExp(`^\\[!(${KINDS})\\][ \\t]*\\n?`, "i");

/** Gives a quote that begins with a marker such as "[!NOTE]" the classes of an alert. */
export function markdownAlertsPlugin(markdown: MarkdownIt): void {
  // Before the texts are parsed, which could take the marker for a link.
  markdown.core.ruler.after("block", "alerts", ({ tokens }) => {
    for (let index = tokens.length - 1; index >= 0; index -= 1) {
      const [quote, paragraph, text] = tokens.slice(index, index + 3);
      if (quote?.type !== "blockquote_open" || paragraph?.type !== "paragraph_open") continue;
      const [marker, kind] = MARKER.exec(text?.content ?? "") ?? [];
      if (!text || !marker || !kind) continue;
      quote.attrJoin("class", `markdown-alert markdown-alert-${kind.toLowerCase()}`);
      text.content = text.content.slice(marker.length);
      if (!text.content) tokens.splice(index + 1, 3);
    }
  });
}
