/*
 * Shows a button with the current section's name that unfolds the section links below it. The
 * outer component decides from the window's width whether there is anything to draw; the inner one
 * holds the open state. They are separate so that the current path can serve as the inner one's
 * key, which discards that state when the path changes.
 */
import { type ReactNode, useId, useRef, useState } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import {
  COMPACT_LAYOUT_MAX_WIDTH,
  PHONE_LAYOUT_MAX_WIDTH,
  useBreakpoint,
} from "#/hooks/page/use-breakpoint.ts";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { ComboboxCaretIcon } from "#/ui/combobox-caret.tsx";
import { dropdownSearchFieldClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

type CompactSectionNavigationProps = {
  label: string;
  /** The section that is shown. Without one there is nothing to draw. */
  currentLabel?: string;
  testId: string;
  /** Phones need it only where no page of its own lists the sections. */
  isOnPhones?: boolean;
  children: ReactNode;
};

/** The links of a page's side column as a dropdown, for windows in which the column has no place. */
export function CompactSectionNavigation({
  currentLabel,
  isOnPhones = false,
  ...props
}: CompactSectionNavigationProps) {
  const { currentPath } = useNavigation();
  const isCompact = useBreakpoint(COMPACT_LAYOUT_MAX_WIDTH);
  const isPhone = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  // Stands below the hooks, which have to run in the same order on each render. In a compact
  // window that is no phone the menu shows; on a phone it shows only with `isOnPhones`.
  if (!isCompact || (isPhone && !isOnPhones) || !currentLabel) return null;
  // Another page begins with a closed menu.
  return <CompactSectionNavigationMenu key={currentPath} {...props} currentLabel={currentLabel} />;
}

function CompactSectionNavigationMenu({
  label,
  currentLabel,
  testId,
  children,
}: Omit<CompactSectionNavigationProps, "isOnPhones">) {
  const [isOpen, setIsOpen] = useState(false);
  // Unique for each instance, so `aria-controls` finds the right panel even with several menus in
  // a page.
  const panelId = useId();
  const triggerRef = useRef<HTMLButtonElement>(null);
  const close = () => setIsOpen(false);
  // The ref belongs on the element around both button and panel. With the panel alone, a press on
  // the button would count as outside and could close the menu just before the click toggles it
  // open again.
  const rootRef = useClickOutsideElement<HTMLDivElement>(close);
  useCloseOnEscape(isOpen, close, triggerRef);
  return (
    <div ref={rootRef} data-testid={testId} className="relative">
      <button
        ref={triggerRef}
        type="button"
        aria-label={`${label}: ${currentLabel}`}
        aria-expanded={isOpen}
        aria-controls={panelId}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(dropdownSearchFieldClassName, "min-h-11 text-sm")}
      >
        <span className="text-muted shrink-0">{label}</span>
        <span className="text-contrast flex-1 truncate text-start">{currentLabel}</span>
        <ComboboxCaretIcon className="size-4" />
      </button>
      {isOpen && (
        <nav
          id={panelId}
          aria-label={label}
          onClick={(event) => {
            // The target may be an icon or text within a link, hence `closest`. Closing here also
            // covers a link to the current page, where the key stays the same. A click between the
            // links leaves the menu open.
            if (event.target instanceof Element && event.target.closest("a")) close();
          }}
          className="border-border-subtle bg-tertiary absolute inset-x-0 top-full z-50 mt-1 max-h-80 overflow-y-auto rounded-md border p-1 shadow-lg"
        >
          {children}
        </nav>
      )}
    </div>
  );
}
