import { type CSSProperties, memo } from "react";
import { NumberedLines } from "./numbered-lines.tsx";
import { PlainText } from "./plain-text.tsx";
import { detectSourceLanguage } from "./source-language.ts";
import { ThemedSyntaxHighlighter } from "./syntax-highlighting/themed-syntax-highlighter.tsx";

type HighlightedSourceViewProps = {
  /** Tells the language. */
  path: string;
  text: string;
  mimeType?: string;
};

/** Beyond this there are no colours, and drawing every line at once would stop the page. */
const LONG_TEXT = 100_000;
/** No one writes such lines, but programs do. */
const LONG_LINE = 10_000;

function hasLongLine(text: string): boolean {
  for (let start = 0; start + LONG_LINE < text.length;) {
    const end = text.lastIndexOf("\n", start + LONG_LINE) + 1;
    if (end <= start) return true;
    start = end;
  }
  return false;
}

const CODE_STYLE: CSSProperties = {
  margin: 0,
  minHeight: "100%",
  padding: "1rem",
  overflow: "visible",
  background: "transparent",
  fontSize: "0.75rem",
  lineHeight: "1.25rem",
};
const LINE_NUMBER_STYLE: CSSProperties = {
  minWidth: "2.5em",
  paddingRight: "1em",
  color: "var(--vq-border)",
  userSelect: "none",
};

/** A file to read. */
export const HighlightedSourceView = memo(function HighlightedSourceView({
  path,
  text,
  mimeType,
}: HighlightedSourceViewProps) {
  const language = detectSourceLanguage(path, mimeType);
  const isLong = text.length > LONG_TEXT;
  if (!language || (isLong && hasLongLine(text))) {
    return (
      <div tabIndex={0} className="h-full overflow-y-auto p-4 font-mono text-xs leading-5">
        <PlainText text={text} />
      </div>
    );
  }
  return (
    <div
      tabIndex={0}
      dir="ltr"
      data-language={language}
      className="h-full overflow-auto font-mono text-xs leading-5"
    >
      {isLong ? (
        <NumberedLines text={text} />
      ) : (
        <ThemedSyntaxHighlighter
          language={language}
          showLineNumbers
          lineNumberStyle={LINE_NUMBER_STYLE}
          customStyle={CODE_STYLE}
          tabIndex={-1}
        >
          {text}
        </ThemedSyntaxHighlighter>
      )}
    </div>
  );
});
