import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import { CopyableCodeBlock } from "#/components/blocks/markdown/copyable-code-block.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgFile } from "#/icons/file.tsx";

type MarkdownFilePreviewProps = { content: string; path: string; onView?: () => void };

/** The beginning of a Markdown file as it will look. */
export function MarkdownFilePreview({ content, path, onView }: MarkdownFilePreviewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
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
            {onView && (
              <button
                type="button"
                onClick={onView}
                className="hover:text-contrast flex shrink-0 items-center gap-1"
              >
                {t(I18nKey.COMMON$VIEW)}
                <ArrowUpRight size={14} aria-hidden />
              </button>
            )}
          </div>
        </div>
      </CopyableCodeBlock>
    </div>
  );
}
