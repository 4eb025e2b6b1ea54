/*
 * Draws the panel around a menu's rows and leaves opening, closing and keys to the caller. Each
 * look is chosen by a key into a table of classes, whose keys are also the allowed values of the
 * prop. The caller's own classes come last in the list, and the style, key handler and ref go
 * straight to the element.
 */
import type { CSSProperties, KeyboardEventHandler, ReactNode, Ref } from "react";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

const FRAME_CLASS = "rounded-md border border-border-subtle bg-tertiary p-1 shadow-lg";

/**
 * "naked" brings no border, background or padding of its own, for content that has its own frame.
 */
const THEME_CLASS = {
  default: cn("absolute", FRAME_CLASS),
  naked: "relative !shadow-none",
  /** For a menu in a portal, whose place the element around it decides. */
  popover: cn("relative", FRAME_CLASS),
};
const SIZE_CLASS = { compact: "p-1", default: "" };
/**
 * The side on which the panel opens: "top" sets its lower edge at the upper edge of the positioned
 * element around it.
 */
const POSITION_CLASS = { top: "bottom-full", bottom: "top-full", none: "" };
const SPACING_CLASS = { default: "mt-2", none: "" };
const ALIGNMENT_CLASS = { left: "left-0", right: "right-0", none: "" };

type ContextMenuProps = {
  testId?: string;
  children: ReactNode;
  className?: string;
  style?: CSSProperties;
  onKeyDown?: KeyboardEventHandler<HTMLUListElement>;
  ref?: Ref<HTMLUListElement>;
  theme?: keyof typeof THEME_CLASS;
  size?: keyof typeof SIZE_CLASS;
  position?: keyof typeof POSITION_CLASS;
  spacing?: keyof typeof SPACING_CLASS;
  alignment?: keyof typeof ALIGNMENT_CLASS;
};

/** The panel of a menu, which holds its rows. */
export function ContextMenu({
  testId,
  children,
  className,
  theme = "default",
  size = "default",
  position,
  spacing = "default",
  alignment,
  ...attributes
}: ContextMenuProps) {
  // Left out, the position adds no class, just as "none" does, but then the data attribute is
  // missing too.
  return (
    <ul
      {...attributes}
      // Its rows are buttons, which no plain list may hold.
      role="group"
      data-testid={testId}
      data-position={position}
      className={cn(
        "text-foreground z-50 overflow-hidden",
        dropdownListClassName,
        THEME_CLASS[theme],
        SIZE_CLASS[size],
        position && POSITION_CLASS[position],
        SPACING_CLASS[spacing],
        alignment && ALIGNMENT_CLASS[alignment],
        className,
      )}
    >
      {children}
    </ul>
  );
}
