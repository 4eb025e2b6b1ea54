import { lazy, Suspense } from "react";
import { PlainText } from "#/components/shared/plain-text.tsx";
import { CODE_BLOCK_STYLE } from "#/components/shared/syntax-highlighting/code-block-style.ts";

const NumberedCode = lazy(async () => ({
  default: (await import("#/components/shared/numbered-code.tsx")).NumberedCode,
}));

/** A block that would hold up the page if it were drawn as a whole. */
export function LongCode({ text, language }: { text: string; language?: string }) {
  return (
    <div
      // It scrolls to the side, so the keyboard must get there too.
      tabIndex={0}
      className="rounded-lg font-mono"
      // As high as its lines: what is in view depends on what the block itself stands in.
      style={{ ...CODE_BLOCK_STYLE, padding: 0, overflowY: "hidden", lineHeight: "1.25rem" }}
    >
      <Suspense fallback={<PlainText text={text} />}>
        <NumberedCode text={text} language={language} hasNumbers={false} />
      </Suspense>
    </div>
  );
}
