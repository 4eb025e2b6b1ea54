import { lazy, Suspense } from "react";
import type { SyntaxHighlighterProps } from "react-syntax-highlighter";
import { PlainCode } from "./plain-code.tsx";

const SyntaxHighlighter = lazy(() => import("./syntax-highlighter.tsx"));

/** Source text in the colours of the applied theme. It shows at once and gets its colours after. */
export function ThemedSyntaxHighlighter(props: SyntaxHighlighterProps) {
  return (
    <Suspense fallback={<PlainCode {...props} />}>
      <SyntaxHighlighter {...props} />
    </Suspense>
  );
}
