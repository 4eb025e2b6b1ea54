/*
 * Shows the difference between two texts as coloured lines with signs. The texts are compared in
 * full, and only then is the list of lines cut to `maxLines`, with a note below when some were
 * left out.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { computeLineDiff } from "../line-diff.ts";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

const MAX_LINES = 300;

/**
 * Keyed by the line types that computeLineDiff gives. Each sign is two characters wide so that the
 * texts line up, and it tells the lines apart without relying on colour.
 */
const LOOKS = {
  add: { sign: "+ ", className: "bg-success-soft text-success-soft-foreground" },
  del: { sign: "- ", className: "bg-danger-soft text-danger-soft-foreground" },
  ctx: { sign: "  ", className: "text-muted" },
};

export function InlineDiff({
  oldText,
  newText,
  maxLines = MAX_LINES,
}: {
  oldText: string;
  newText: string;
  /**
   * Infinity shows every line and also lifts the height limit, so the block grows with its
   * content.
   */
  maxLines?: number;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Kept between renders, because comparing long texts again each time would be wasted work.
  const lines = useMemo(() => computeLineDiff(oldText, newText), [oldText, newText]);
  return (
    <>
      <div
        // Whoever has no mouse scrolls with the keys.
        tabIndex={0}
        className={cn(
          "border-border overflow-auto rounded-lg border py-1 font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap",
          Number.isFinite(maxLines) && "max-h-96",
        )}
      >
        {lines.slice(0, maxLines).map(({ type, text }, index) => (
          <div key={index} className={`px-3 ${LOOKS[type].className}`}>
            {LOOKS[type].sign}
            <RevealedText>{text}</RevealedText>
          </div>
        ))}
      </div>
      {lines.length > maxLines && (
        <p className="text-muted text-xs">{t(I18nKey.COMMON$TRUNCATED)}</p>
      )}
    </>
  );
}
