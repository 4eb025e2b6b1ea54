/*
 * Previews a Markdown file in a low scrolling box, with a footer that names the file and may offer
 * to open it. The copy block around it receives the whole content, however little of it is in
 * view.
 */
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import { CopyableCodeBlock } from "#/components/blocks/markdown/copyable-code-block.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { SvgFile } from "#/icons/file.tsx";
import { ViewButton } from "../view-button.tsx";

/**
 * Without `onView` there is no button, which is how the caller says that the file cannot be
 * opened.
 */
type MarkdownFilePreviewProps = { content: string; path: string; onView?: () => void };

/** The beginning of a Markdown file as it will look. */
export function MarkdownFilePreview({ content, path, onView }: MarkdownFilePreviewProps) {
  // The footer shows the last part of the path, so "out/report.md" reads "report.md". A path that
  // ends in a slash has an empty last part and is shown whole.
  return (
    <div className="*:my-0">
      <CopyableCodeBlock text={content}>
        <div className="border-border bg-surface file-preview-markdown overflow-hidden rounded-lg border text-sm">
          <div tabIndex={0} className="max-h-40 overflow-auto px-3 py-2">
            <MarkdownRenderer
              content={content}
              includeStandard
              includeHeadings
              components={DEFAULT_MARKDOWN_COMPONENTS}
            />
          </div>
          <div className="border-border text-text-secondary flex items-center gap-1.5 border-t px-3 py-1.5 text-xs">
            <SvgFile width={14} height={14} className="shrink-0" aria-hidden />
            <span className="min-w-0 flex-1 truncate" title={path}>
              {path.split("/").at(-1) || path}
            </span>
            {onView && <ViewButton onClick={onView} />}
          </div>
        </div>
      </CopyableCodeBlock>
    </div>
  );
}
