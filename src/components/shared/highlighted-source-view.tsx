import { memo } from "react";
import { NumberedCode } from "./numbered-code.tsx";
import { PlainText } from "./plain-text.tsx";
import { detectSourceLanguage } from "./source-language.ts";

type HighlightedSourceViewProps = {
  /** Tells the language. */
  path: string;
  text: string;
  mimeType?: string;
};

/** No one writes such lines, but programs do. The browser can't lay them out without wrapping. */
const LONG_LINE = 10_000;

function hasLongLine(text: string): boolean {
  for (let start = 0; start + LONG_LINE < text.length;) {
    const end = text.lastIndexOf("\n", start + LONG_LINE) + 1;
    if (end <= start) return true;
    start = end;
  }
  return false;
}

/** A file to read. */
export const HighlightedSourceView = memo(function HighlightedSourceView({
  path,
  text,
  mimeType,
}: HighlightedSourceViewProps) {
  const language = detectSourceLanguage(path, mimeType);
  const isCode = language !== undefined && !hasLongLine(text);
  return (
    <div
      // It scrolls, so the keyboard must get there.
      tabIndex={0}
      dir={isCode ? "ltr" : "auto"}
      data-language={language}
      className="h-full overflow-auto font-mono text-xs leading-5 -outline-offset-2"
    >
      {isCode ? (
        <NumberedCode text={text} language={language} />
      ) : (
        <div className="p-4">
          <PlainText text={text} />
        </div>
      )}
    </div>
  );
});
