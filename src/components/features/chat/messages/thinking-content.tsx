/*
 * Draws reasoning text as muted Markdown, and draws nothing when the text is empty or holds only
 * white space.
 */
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";

export function ThinkingContent({ content }: { content: string }) {
  if (!content.trim()) return null;
  return (
    <div className="text-muted text-sm">
      <MarkdownRenderer content={content} components={DEFAULT_MARKDOWN_COMPONENTS} />
    </div>
  );
}
