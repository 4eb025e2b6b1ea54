import { MarkdownRenderer } from "#/components/features/markdown/markdown-renderer.tsx";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/features/chat/steps/markdown-components.tsx";

export function ThinkingContent({ content }: { content: string }) {
  if (!content.trim()) return null;
  return (
    <div className="text-muted text-sm">
      <MarkdownRenderer content={content} components={DEFAULT_MARKDOWN_COMPONENTS} />
    </div>
  );
}
