/*
 * Stacks the title, the bar and a line of token counts, all fed from the same two numbers.
 */
import { formatNumber } from "#/i18n/format-number.ts";
import { type ContextUsage, contextWindowPercent } from "#/utils/conversations/context-usage.ts";
import { ContextWindowBar } from "./context-window-bar.tsx";
import { ContextWindowTitle } from "./context-window-title.tsx";

/** How full the context is, in words, as a bar and in tokens. */
export function ContextWindowUsage({ perTurnToken, contextWindow }: ContextUsage) {
  // With 1200 of 8000 tokens both numbers are shown with a slash between them; when the size is 0
  // only the tokens used are.
  const counts = contextWindow > 0 ? [perTurnToken, contextWindow] : [perTurnToken];
  return (
    <div className="flex flex-col gap-2">
      <ContextWindowTitle perTurnToken={perTurnToken} contextWindow={contextWindow} />
      <ContextWindowBar percent={contextWindowPercent(perTurnToken, contextWindow)} />
      <p className="text-muted text-end text-xs tabular-nums">
        {counts.map(formatNumber).join(" / ")}
      </p>
    </div>
  );
}
