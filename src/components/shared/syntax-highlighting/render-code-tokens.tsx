import type { CSSProperties, ReactNode } from "react";
import type { SyntaxHighlighterProps } from "react-syntax-highlighter";

type Renderer = NonNullable<SyntaxHighlighterProps["renderer"]>;
type Rows = Parameters<Renderer>[0]["rows"];
type Stylesheet = Parameters<Renderer>[0]["stylesheet"];

const looks = new WeakMap<Stylesheet, Map<string, CSSProperties>>();

/**
 * The look of a token with these classes; the same object each time. They are named from the outermost
 * token to the innermost, which wins, unless a rule is for several of them together.
 */
function findLook(stylesheet: Stylesheet, classes: readonly string[]): CSSProperties {
  const known = looks.get(stylesheet) ?? new Map<string, CSSProperties>();
  looks.set(stylesheet, known);
  const key = classes.join(" ");
  let look = known.get(key);
  if (!look) {
    const combined = Object.keys(stylesheet).filter(
      (selector) =>
        selector.includes(".") && selector.split(".").every((name) => classes.includes(name)),
    );
    const rules = [...classes, ...combined].map((selector) => stylesheet[selector]);
    look = Object.assign({}, ...rules) as CSSProperties;
    known.set(key, look);
  }
  return look;
}

/**
 * Draws highlighted code. The highlighter's own way looks up every token's colours anew, which takes
 * most of the time that long code needs.
 */
export const renderCodeTokens: Renderer = ({ rows, stylesheet }) => {
  const renderNodes = (nodes: Rows): ReactNode[] =>
    nodes.map(({ value, properties, children = [] }, index) => {
      if (value !== undefined) return value;
      const classes: string[] = properties?.className ?? [];
      // Line numbers bring some of their looks along, and so do lines that wrap beside them.
      const ownLook: CSSProperties | undefined = properties?.style;
      const content = renderNodes(children);
      if (classes.length === 0 && !ownLook) return content;
      const look = findLook(stylesheet, classes);
      return (
        <span key={index} style={ownLook ? { ...look, ...ownLook } : look}>
          {content}
        </span>
      );
    });
  return renderNodes(rows);
};
