/*
 * Draws a Markdown text, a Mermaid diagram or both, the text first. Whatever is empty or absent
 * leaves no element behind.
 */
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { MermaidDiagram } from "#/components/blocks/markdown/mermaid-diagram.tsx";
import { COMPACT_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";

type AutomationDescriptionProps = {
  /** Markdown. */
  description?: string | null | undefined;
  /** The text of a diagram. */
  diagram?: string | null | undefined;
};

export function AutomationDescription({ description, diagram }: AutomationDescriptionProps) {
  // Decides the direction of the diagram. Just the literal "flowchart LR" is replaced, and just
  // its first occurrence, so a diagram that begins differently keeps its layout on narrow screens.
  const isNarrow = useBreakpoint(COMPACT_LAYOUT_MAX_WIDTH);
  return (
    <>
      {description && (
        <div dir="auto" className="text-sm wrap-anywhere">
          <MarkdownRenderer content={description} includeStandard />
        </div>
      )}
      {diagram && (
        <MermaidDiagram
          // Side by side, the last steps would lie outside.
          source={isNarrow ? diagram.replace("flowchart LR", "flowchart TB") : diagram}
          fallback={null}
          className="my-0 h-auto min-h-13 border-0 bg-transparent p-0"
        />
      )}
    </>
  );
}
