import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

/** The classes that styles/theme.css adds to the standard ones. A class missing here is merged wrongly. */
const mergeClasses = extendTailwindMerge({
  extend: {
    theme: {
      spacing: ["code-inline-x", "code-inline-y", "code-block"],
      radius: ["pill", "composer", "file-action", "facet-control", "sparkline-bar"],
      text: ["4xs", "xs-plus", "sm-plus", "title"],
      tracking: ["metadata", "label", "title", "heading", "auth-code", "device-code"],
      animate: ["chat-status-pulse"],
      shadow: ["badge-inset", "reorder-before", "reorder-after"],
    },
    classGroups: {
      transition: [
        "transition-control-shell",
        "transition-control-transform",
        "transition-context-ring",
        "transition-panel-width",
        "transition-sidebar-width",
      ],
      "max-h": ["dialog-scroll-height"],
    },
  },
});

/** Joins class names; of two that set the same property, the later one stays. */
export function cn(...inputs: ClassValue[]): string {
  return mergeClasses(clsx(inputs));
}
