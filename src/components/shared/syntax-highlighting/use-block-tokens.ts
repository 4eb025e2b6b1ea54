import { useEffect, useState } from "react";
import { highlightBlocks } from "./highlight-in-background.ts";

/** The tokens of a longer text take too much room. */
export const MAX_COLORED_LENGTH = 500_000;

/** From one letter up to another. */
type CodeRange = { start: number; end: number };

/** The tokens of each block, as a text in JSON. Null while there are none. */
export function useBlockTokens(
  code: string,
  language: string | undefined,
  blocks: readonly CodeRange[],
): string[] | null {
  const [latest, setLatest] = useState<{ code: string; tokens: string[] | null }>();
  useEffect(() => {
    if (language === undefined || code.length > MAX_COLORED_LENGTH) return;
    const request = new AbortController();
    const places = blocks.map(({ start, end }) => ({ start, end }));
    void highlightBlocks({ code, language, blocks: places }, request.signal).then((tokens) => {
      if (!request.signal.aborted) setLatest({ code, tokens });
    });
    return () => request.abort();
  }, [code, language, blocks]);
  if (!latest?.tokens || !code.startsWith(latest.code)) return null;
  // What a text has got since may have gone on in the last block.
  return latest.code === code ? latest.tokens : latest.tokens.slice(0, -1);
}
