/*
 * Renders a Markdown text in a bordered block under a small label, with a way to copy it.
 */
import { CopyableCodeBlock } from "#/components/blocks/markdown/copyable-code-block.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { cn } from "#/utils/cn.ts";

type LabelledMarkdownBlockProps = { label: string; text: string; isError?: boolean };

/** Nothing for a blank text. */
export function LabelledMarkdownBlock({ label, text, isError }: LabelledMarkdownBlockProps) {
  // The trimmed text is both shown and handed over for copying. `isError` changes only the colour,
  // so a blank error text gives nothing either.
  const content = text.trim();
  if (!content) return null;
  return (
    <div className="flex flex-col gap-1 *:my-0">
      <p className="text-muted text-xs">{label}</p>
      <CopyableCodeBlock text={content}>
        <div
          className={cn(
            "border-border bg-surface file-preview-markdown rounded-lg border px-3 py-2 text-sm",
            isError && "text-danger",
          )}
        >
          <MarkdownRenderer content={content} includeStandard includeHeadings />
        </div>
      </CopyableCodeBlock>
    </div>
  );
}
