import { type ComponentProps, memo } from "react";
import { CODE_BLOCK_STYLE } from "#/components/shared/syntax-highlighting/code-block-style.ts";
import { ThemedSyntaxHighlighter } from "#/components/shared/syntax-highlighting/themed-syntax-highlighter.tsx";
import { cn } from "#/utils/cn.ts";
import { CopyableCodeBlock } from "./copyable-code-block.tsx";
import { LongCode } from "./long-code.tsx";
import { MermaidDiagram } from "./mermaid-diagram.tsx";

/** A longer block is drawn only where it is in view. */
const LONGEST_WHOLE_CODE = 10_000;

const HighlightedCode = memo(function HighlightedCode({
  language,
  text,
}: {
  language: string;
  text: string;
}) {
  return (
    <CopyableCodeBlock text={text}>
      <ThemedSyntaxHighlighter language={language} PreTag="div" className="rounded-lg">
        {text}
      </ThemedSyntaxHighlighter>
    </CopyableCodeBlock>
  );
});

/** Code in a line, or a block of it. Without state, so that other renderers can call it. */
export function MarkdownCode({
  className,
  children,
}: Pick<ComponentProps<"code">, "className" | "children">) {
  const code = typeof children === "string" ? children : "";
  const text = code.replace(/\n$/, "");
  // Raw HTML may put elements into code, which no highlighter can show.
  const isText = !children || code !== "";
  const [, language] = (isText && /language-(\w+)/.exec(className ?? "")) || [];

  if (text.length > LONGEST_WHOLE_CODE && (language || text.includes("\n"))) {
    return (
      <CopyableCodeBlock text={text}>
        <LongCode text={text} language={language} />
      </CopyableCodeBlock>
    );
  }
  if (language) {
    const block = <HighlightedCode language={language} text={text} />;
    return language === "mermaid" ? <MermaidDiagram source={text} fallback={block} /> : block;
  }
  if (code.includes("\n")) {
    return (
      <CopyableCodeBlock text={text}>
        <pre style={CODE_BLOCK_STYLE} className="rounded-lg">
          <code className={className}>{text}</code>
        </pre>
      </CopyableCodeBlock>
    );
  }
  return (
    <code
      className={cn(
        className,
        "border-border bg-surface-raised px-code-inline-x py-code-inline-y rounded border text-[0.875em]",
      )}
    >
      {children}
    </code>
  );
}
