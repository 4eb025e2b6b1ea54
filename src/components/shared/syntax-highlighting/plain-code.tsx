import type { SyntaxHighlighterProps } from "react-syntax-highlighter";
import { CODE_BLOCK_STYLE } from "./code-block-style.ts";

/** Source text without colours, in the box that it has with them. */
export function PlainCode({
  children,
  className,
  customStyle,
  tabIndex,
  wrapLongLines,
  PreTag: Block = "pre",
}: SyntaxHighlighterProps) {
  return (
    <Block
      className={className}
      tabIndex={tabIndex}
      style={{ ...CODE_BLOCK_STYLE, ...customStyle }}
    >
      <code style={{ whiteSpace: wrapLongLines ? "pre-wrap" : "pre" }}>{children}</code>
    </Block>
  );
}
