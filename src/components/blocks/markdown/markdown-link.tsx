import type { ComponentProps } from "react";

/** The standard link. It opens a window of its own: the app stays where it is. */
export function MarkdownLink({ href, children }: Pick<ComponentProps<"a">, "href" | "children">) {
  return (
    <a href={href} target="_blank" rel="noopener noreferrer" className="text-link underline">
      {children}
    </a>
  );
}
