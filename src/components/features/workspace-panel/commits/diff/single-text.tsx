/*
 * Shows one text through the view made for two: it is passed as both, and a single side is drawn.
 */
import { useMemo } from "react";
import type { Comparison } from "./compare-texts.ts";
import { DiffView } from "./diff-view.tsx";
import type { DiffSide } from "./use-diff-text.ts";

/**
 * Constant arrays keep their identity between renders, which the memoized blocks compare.
 */
const SIDES: Readonly<Record<DiffSide, readonly DiffSide[]>> = { a: ["a"], b: ["b"] };

type SingleTextProps = {
  /** Its name tells the language. */
  file: string;
  text: string;
  /** Of a file that is new, or gone, all lines are. */
  change?: "inserted" | "removed";
};

export function SingleText({ file, text, change }: SingleTextProps) {
  const comparison = useMemo<Comparison>(() => {
    // An empty text still counts as one line, so a new empty file shows one changed row.
    const end = text.split("\n").length;
    const changes = change ? [{ a: 0, aEnd: end, b: 0, bEnd: end }] : [];
    return { changes, removedWords: [], insertedWords: [] };
  }, [text, change]);
  return (
    <DiffView
      file={file}
      original={text}
      modified={text}
      comparison={comparison}
      sides={SIDES[change === "removed" ? "a" : "b"]}
    />
  );
}
