/*
 * Draws a one-line button with a title, a chevron that turns and, if wanted, a busy sign. It keeps
 * no state: the caller passes `isOpen` and changes it in `onClick`.
 */
import { ChevronRight } from "lucide-react";
import { type ComponentProps, type ReactNode, useId } from "react";
import { BusySign } from "../steps/busy-sign.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * The native `title` takes only a string, so it is left out to make room for one that can hold
 * elements.
 */
type DisclosureButtonProps = Omit<ComponentProps<"button">, "title"> & {
  title: ReactNode;
  isOpen: boolean;
  isBusy?: boolean;
  /** Behind the title. */
  children?: ReactNode;
};

/** One line that opens to show more. Named by what a click does, and described by its title. */
export function DisclosureButton({
  title,
  isOpen,
  isBusy = false,
  children,
  "aria-describedby": description,
  ...attributes
}: DisclosureButtonProps) {
  // Used as the description only when there is an `aria-label`, which replaces the content as the
  // button's name and would otherwise silence the title.
  const titleId = useId();
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-describedby={
        [attributes["aria-label"] && titleId, description].filter(Boolean).join(" ") || undefined
      }
      {...attributes}
      className="text-muted hover:text-foreground flex w-fit max-w-full cursor-pointer items-center gap-1.5 py-0.5 text-start text-sm"
    >
      {isBusy && <BusySign />}
      <span id={titleId} dir="auto" className="truncate">
        {title}
      </span>
      <ChevronRight
        aria-hidden
        size={14}
        className={cn(
          "shrink-0 transition-transform motion-reduce:transition-none",
          isOpen ? "rotate-90" : "rtl:rotate-180",
        )}
      />
      {children}
    </button>
  );
}
