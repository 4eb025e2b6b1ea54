import mermaid from "mermaid";

export type DiagramRequest = { id: string; source: string; fontFamily: string };

/** The drawing as SVG text; null when the source is no diagram. */
export async function renderDiagram({
  id,
  source,
  fontFamily,
}: DiagramRequest): Promise<string | null> {
  mermaid.initialize({
    startOnLoad: false,
    securityLevel: "strict",
    theme: "base",
    themeVariables: { fontFamily, fontSize: "13px" },
    flowchart: {
      curve: "basis",
      padding: 10,
      nodeSpacing: 32,
      rankSpacing: 28,
      wrappingWidth: 260,
    },
  });
  if (!(await mermaid.parse(source, { suppressErrors: true }))) return null;
  const { svg } = await mermaid.render(id, source);
  // As a picture without a name it would be silent to a screen reader; its words can be read.
  return svg.replace(/^(<svg[^>]*?) role="[^"]*"/, "$1");
}
