/*
 * Holds the Tailwind classes of dropdowns, from the trigger and the search field to the rows and
 * their icons. Larger strings are built from smaller ones through cn, where a later class replaces
 * an earlier one of the same kind, so the order of the arguments matters. That is how the search
 * field loses the transition of the form control shell it starts from.
 */
import {
  formControlBorderClassName,
  formControlFieldShellClassName,
} from "./form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Rows change colour at once: an easing one seems to lag behind the pointer. */
export const dropdownNoTransitionClassName = "transition-none";

export const dropdownListGapClassName = "gap-0.5";
export const dropdownItemGapClassName = "gap-2";
export const dropdownListClassName = cn("flex flex-col", dropdownListGapClassName);

/** The field that opens a searchable dropdown. */
export const dropdownSearchFieldClassName = cn(
  formControlFieldShellClassName,
  "group w-full gap-2 px-3 py-2 text-muted hover:text-contrast",
  dropdownNoTransitionClassName,
);

export const dropdownItemClassName = cn(
  "group flex w-full cursor-pointer items-center rounded p-2 text-start text-sm font-normal text-contrast hover:bg-interactive-hover disabled:cursor-not-allowed disabled:opacity-60",
  dropdownItemGapClassName,
  dropdownNoTransitionClassName,
);

/**
 * The additions must follow the item's classes: text-foreground then replaces text-contrast, and
 * the opacity when disabled becomes 50 instead of 60.
 */
export const contextMenuItemClassName = cn(
  dropdownItemClassName,
  "text-start text-foreground disabled:opacity-50 disabled:hover:bg-transparent",
);

/**
 * The group variants react to the row, so an ancestor must carry "group", as the item and option
 * classes here do.
 */
export const dropdownItemIconClassName = cn(
  "shrink-0 text-muted group-hover:text-contrast group-focus-visible:text-contrast",
  dropdownNoTransitionClassName,
);

/**
 * The svg takes the slot's text colour, and so follows its hover colours.
 */
export const dropdownItemIconSlotClassName = cn(
  "flex size-4 items-center justify-center [&_svg]:text-current",
  dropdownItemIconClassName,
);

export const dropdownTriggerClassName = cn(
  "inline-flex cursor-pointer items-center gap-1.5 rounded-lg bg-base-secondary px-3 py-2 text-sm font-medium text-contrast",
  formControlBorderClassName,
  "focus-visible:border-contrast/40 focus-visible:ring-1 focus-visible:ring-contrast/20 focus-visible:outline-none dark:focus-visible:border-contrast/40",
  dropdownNoTransitionClassName,
);

export const dropdownViewportClassName =
  "dropdown-menu-viewport-height overflow-y-auto custom-scrollbar";

export const dropdownOptionClassName = cn(
  "group flex w-full items-center rounded-md p-2 text-sm font-normal text-contrast hover:bg-interactive-hover",
  dropdownItemGapClassName,
  dropdownNoTransitionClassName,
);
