/*
 * Draws the rows of an open caret menu above the text box and lets the mouse choose among them.
 * The items, the selected index and the choice itself come from the menu object, while the
 * caller's describe turns an item into a title and an optional description. The focus stays in the
 * textarea, so the selected row is made known by an attribute there, and it is scrolled into view
 * when the index changes.
 */
import { type RefObject, useEffect, useId, useRef } from "react";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { cn } from "#/utils/cn.ts";
import type { CaretMenu } from "./use-caret-menu.ts";

type CaretMenuRow = { title: string; description?: string };

type CaretMenuListProps<Item> = {
  menu: CaretMenu<Item>;
  inputRef: RefObject<HTMLTextAreaElement | null>;
  testId: string;
  label: string;
  /**
   * The label names the list for screen readers in either case; this also shows it above the rows.
   */
  showsLabel?: boolean;
  describe: (item: Item) => CaretMenuRow;
};

/** The keyboard stays in the text box, which tells screen readers of the row. */
function useActiveDescendant(inputRef: RefObject<HTMLTextAreaElement | null>, rowId: string) {
  useEffect(() => {
    // Held in a local, so that the clean-up takes the attribute from the same element even if the
    // ref has been emptied by then.
    const input = inputRef.current;
    input?.setAttribute("aria-activedescendant", rowId);
    return () => input?.removeAttribute("aria-activedescendant");
  }, [inputRef, rowId]);
}

export function CaretMenuList<Item>({
  menu: { items, selectedIndex, choose },
  inputRef,
  testId,
  label,
  showsLabel = false,
  describe,
}: CaretMenuListProps<Item>) {
  const listId = useId();
  const selectedRef = useRef<HTMLLIElement>(null);
  // Must be built just like the id of the rows below: for index 2 both are the list's id followed
  // by "-2". Otherwise the attribute would point at nothing.
  useActiveDescendant(inputRef, `${listId}-${selectedIndex}`);
  useEffect(() => {
    // Newer browsers return a promise, which React would take for a clean-up.
    selectedRef.current?.scrollIntoView({ block: "nearest" });
  }, [selectedIndex]);
  return (
    <div className="border-border-subtle bg-tertiary absolute inset-x-0 bottom-full z-50 mb-2 rounded-lg border p-1 shadow-lg">
      {showsLabel && <div className="text-muted px-2 py-1 text-xs">{label}</div>}
      <ul
        role="listbox"
        aria-label={label}
        data-testid={testId}
        className="max-h-[min(16rem,40dvh)] overflow-y-auto overscroll-contain"
      >
        {items.map((item, index) => {
          const { title, description } = describe(item);
          const isSelected = index === selectedIndex;
          return (
            <li
              // Two skills may have the same command.
              key={index}
              ref={isSelected ? selectedRef : undefined}
              id={`${listId}-${index}`}
              role="option"
              aria-selected={isSelected}
              // Before the text box could lose the focus.
              onMouseDown={(event) => {
                // Without this the press would go on to take the focus out of the textarea, right
                // after the choice has been written there.
                event.preventDefault();
                choose(item);
              }}
              className={cn(
                "cursor-pointer rounded-md px-2 py-1.5 text-sm",
                isSelected ? "bg-interactive-selected" : "hover:bg-interactive-hover",
              )}
            >
              <div dir="auto" className="truncate">
                <RevealedText>{title}</RevealedText>
              </div>
              {description && (
                <div
                  dir="auto"
                  className={cn("truncate text-xs", isSelected ? "text-foreground" : "text-muted")}
                >
                  {description}
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </div>
  );
}
