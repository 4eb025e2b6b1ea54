/*
 * Makes one component for each level of heading, which differ only in tag and classes.
 */
import type { ComponentProps } from "react";

const LOOKS = {
  h1: "mt-4 mb-3 text-xl/7 font-medium text-contrast",
  h2: "mt-4 mb-2.5 text-lg/6 font-medium tracking-title text-contrast",
  h3: "mt-3 mb-2 text-base font-medium text-contrast",
  h4: "mt-3 mb-1.5 text-sm font-medium text-contrast",
  h5: "mt-2.5 mb-1.5 text-sm font-normal text-text-tertiary",
  h6: "mt-2.5 mb-1.5 text-sm font-normal text-text-tertiary",
};

/**
 * Only the children are handed on, so a class or id that raw HTML gives a heading is dropped here.
 */
function createHeading(Level: keyof typeof LOOKS) {
  return function MarkdownHeading({ children }: Pick<ComponentProps<"h1">, "children">) {
    return <Level className={`${LOOKS[Level]} first:mt-0`}>{children}</Level>;
  };
}

/**
 * Made once, so the component types stay the same between renderings.
 */
export const MARKDOWN_HEADINGS = {
  h1: createHeading("h1"),
  h2: createHeading("h2"),
  h3: createHeading("h3"),
  h4: createHeading("h4"),
  h5: createHeading("h5"),
  h6: createHeading("h6"),
};
