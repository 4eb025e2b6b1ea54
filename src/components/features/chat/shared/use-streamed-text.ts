import { useEffect, useRef, useState } from "react";

/** New text is shown over so long, however much has come at once. */
const REVEAL_MS = 100;
const FIRST_FRAME_MS = 16;

/** Shows what is added to a text character by character. A text that was replaced shows at once. */
export function useStreamedText(text: string, enabled = true): string {
  const [shown, setShown] = useState(text);
  const committed = useRef(text);
  const position = useRef(text.length);

  useEffect(() => {
    if (text === committed.current) return;
    const isAddition = text.startsWith(committed.current);
    committed.current = text;
    if (!enabled || !isAddition) {
      position.current = text.length;
      setShown(text);
    }
  }, [text, enabled]);

  useEffect(() => {
    const start = position.current;
    if (!enabled || start >= text.length) return;
    const charactersPerMs = (text.length - start) / REVEAL_MS;
    let last: number | null = null;
    let frame = requestAnimationFrame(function reveal(now) {
      const elapsed = last === null ? FIRST_FRAME_MS : now - last;
      last = now;
      position.current = Math.min(text.length, position.current + charactersPerMs * elapsed);
      setShown(text.slice(0, Math.floor(position.current)));
      if (position.current < text.length) frame = requestAnimationFrame(reveal);
    });
    return () => cancelAnimationFrame(frame);
  }, [text, enabled]);

  return enabled ? shown : text;
}
