import { lazy, Suspense } from "react";
import type { SyntaxHighlighterProps } from "react-syntax-highlighter";
import { CODE_BLOCK_STYLE } from "./code-block-style.ts";

const SyntaxHighlighter = lazy(() => import("./syntax-highlighter.tsx"));

/** Source text in the colours of the applied theme. It shows at once and gets its colours after. */
export function ThemedSyntaxHighlighter(props: SyntaxHighlighterProps) {
  const { children, className, customStyle, PreTag: Block = "pre" } = props;
  return (
    <Suspense
      fallback={
        <Block className={className} style={{ ...CODE_BLOCK_STYLE, ...customStyle }}>
          <code style={{ whiteSpace: props.wrapLongLines ? "pre-wrap" : "pre" }}>{children}</code>
        </Block>
      }
    >
      <SyntaxHighlighter {...props} />
    </Suspense>
  );
}
