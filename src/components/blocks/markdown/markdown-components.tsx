/*
 * Builds a map from elements to components that share one optional extra class. Most elements
 * differ only in their classes and come from one small factory, while lists with numbers, links
 * and code need more than that and are written out.
 */
import type { ComponentProps } from "react";
import type { MarkdownComponents } from "./markdown-block.tsx";
import { MarkdownCode } from "./markdown-code.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * In a tight list the check box of a task stands directly in its item, and then the bullet is left
 * out.
 */
const LOOKS = {
  h1: "mt-3 mb-1.5 text-lg/6 font-bold first:mt-0",
  h2: "mt-3 mb-1.5 text-base font-bold first:mt-0",
  h3: "mt-2.5 mb-1 text-sm font-bold first:mt-0",
  h4: "mt-2.5 mb-1 text-sm font-semibold first:mt-0",
  h5: "mt-2 mb-1 text-xs font-semibold first:mt-0",
  h6: "text-text-tertiary mt-2 mb-1 text-xs font-semibold first:mt-0",
  p: "my-2 first:mt-0 last:mb-0",
  ul: "my-2 ms-5 list-disc first:mt-0 last:mb-0",
  li: "py-0.5 has-[>input]:list-none",
};

/** Compact elements for the texts of the chat. */
export function createMarkdownComponents(extraClassName?: string): MarkdownComponents {
  // The capital letter matters: JSX would take a name in small letters for the tag itself.
  function createElement(Element: keyof typeof LOOKS) {
    return ({ className, children }: Pick<ComponentProps<"p">, "className" | "children">) => (
      <Element className={cn(LOOKS[Element], className, extraClassName)}>{children}</Element>
    );
  }
  return {
    h1: createElement("h1"),
    h2: createElement("h2"),
    h3: createElement("h3"),
    h4: createElement("h4"),
    h5: createElement("h5"),
    h6: createElement("h6"),
    p: createElement("p"),
    ul: createElement("ul"),
    li: createElement("li"),
    // The factory hands on no start, and a list that begins with "3." would count from 1.
    ol: ({ className, start, children }) => (
      <ol
        start={start}
        className={cn("my-2 ms-5 list-decimal first:mt-0 last:mb-0", className, extraClassName)}
      >
        {children}
      </ol>
    ),
    a: ({ className, href, children }) => (
      <a
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        className={cn("text-link underline", className, extraClassName)}
      >
        {children}
      </a>
    ),
    // The class from the parser has to stay in: MarkdownCode reads the language from it.
    code: ({ className, children }) => (
      <MarkdownCode className={cn(className, extraClassName)}>{children}</MarkdownCode>
    ),
  };
}

/**
 * Made once, so that a renderer that gets it sees the same map each time.
 */
export const DEFAULT_MARKDOWN_COMPONENTS = createMarkdownComponents();
