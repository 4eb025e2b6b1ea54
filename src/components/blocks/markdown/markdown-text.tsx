/*
 * Gives Markdown lists, rules and paragraphs their spacing and markers through plain elements
 * without state.
 */
import type { ComponentProps } from "react";

const LIST_CLASS = "my-2 ms-5 ps-2 leading-6 whitespace-normal";

export function MarkdownUnorderedList({ children }: Pick<ComponentProps<"ul">, "children">) {
  return <ul className={`${LIST_CLASS} list-disc`}>{children}</ul>;
}

/**
 * `start` is handed on so that a list beginning at 3 also counts from 3 on the page.
 */
export function MarkdownOrderedList({
  start,
  children,
}: Pick<ComponentProps<"ol">, "start" | "children">) {
  return (
    <ol start={start} className={`${LIST_CLASS} list-decimal`}>
      {children}
    </ol>
  );
}

/**
 * An item with an input as its direct child, such as a checkbox, loses its bullet or number.
 */
export function MarkdownListItem({ children }: Pick<ComponentProps<"li">, "children">) {
  return <li className="py-0.5 has-[>input]:list-none">{children}</li>;
}

export function MarkdownRule() {
  return <hr className="border-border my-4 border-t" />;
}

export function MarkdownParagraph({ children }: Pick<ComponentProps<"p">, "children">) {
  return <p className="py-1.5 leading-6 first:pt-0 last:pb-0">{children}</p>;
}
