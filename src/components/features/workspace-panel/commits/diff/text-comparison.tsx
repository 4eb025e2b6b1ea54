import { useEffect, useState } from "react";
import { compareInBackground } from "./compare-in-background.ts";
import type { Comparison, TextPair } from "./compare-texts.ts";
import { DiffView } from "./diff-view.tsx";
import type { DiffSide } from "./use-diff-text.ts";

const BOTH_SIDES: readonly DiffSide[] = ["a", "b"];

/** Two texts side by side, without what they have in common. */
export function TextComparison({ file, original, modified }: TextPair & { file: string }) {
  const [shown, setShown] = useState<{ texts: TextPair; comparison: Comparison }>();
  useEffect(() => {
    let isWanted = true;
    const texts = { original, modified };
    void compareInBackground(texts).then((comparison) => {
      if (isWanted) setShown({ texts, comparison });
    });
    return () => {
      isWanted = false;
    };
  }, [original, modified]);
  // Until new texts are compared, the last ones stay.
  if (!shown) return null;
  return <DiffView file={file} {...shown.texts} comparison={shown.comparison} sides={BOTH_SIDES} />;
}
