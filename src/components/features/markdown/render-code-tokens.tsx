import type { CSSProperties, ReactNode } from "react";
import type { SyntaxHighlighterProps } from "react-syntax-highlighter";

type Renderer = NonNullable<SyntaxHighlighterProps["renderer"]>;
type Rows = Parameters<Renderer>[0]["rows"];
type Stylesheet = Parameters<Renderer>[0]["stylesheet"];

const looks = new WeakMap<Stylesheet, Map<string, CSSProperties>>();

/** The look of a token with these classes; the same object each time. */
function findLook(stylesheet: Stylesheet, classes: readonly string[]): CSSProperties {
  const known = looks.get(stylesheet) ?? new Map<string, CSSProperties>();
  looks.set(stylesheet, known);
  const key = classes.join(" ");
  let look = known.get(key);
  if (!look) {
    const rules = Object.entries(stylesheet).filter(([selector]) =>
      selector.split(".").every((name) => classes.includes(name)),
    );
    look = Object.assign({}, ...rules.map(([, rule]) => rule)) as CSSProperties;
    known.set(key, look);
  }
  return look;
}

/**
 * Draws highlighted code. The highlighter's own way looks up every token's colours anew, which takes
 * most of the time that an answer with code needs.
 */
export const renderCodeTokens: Renderer = ({ rows, stylesheet }) => {
  const renderNodes = (nodes: Rows): ReactNode[] =>
    nodes.map(({ value, properties, children = [] }, index) => {
      if (value !== undefined) return value;
      const classes: string[] = properties?.className ?? [];
      const content = renderNodes(children);
      if (classes.length === 0) return content;
      return (
        <span key={index} style={findLook(stylesheet, classes)}>
          {content}
        </span>
      );
    });
  return renderNodes(rows);
};
