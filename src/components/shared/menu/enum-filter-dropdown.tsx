/*
 * Shows the current value on a button and, while open, a list of all options below it. The value
 * belongs to the caller: a choice goes out through the change callback and comes back as a prop,
 * and only whether the list is open is kept here. A choice, Escape, a second click on the button
 * and a click outside each close the list. The first two also put the focus back on the button.
 */
import { type KeyboardEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { ComboboxCaret } from "#/ui/combobox-caret.tsx";
import {
  dropdownItemClassName,
  dropdownListClassName,
  dropdownTriggerClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

type EnumFilterDropdownProps<Value extends string> = {
  testId: string;
  value: Value;
  /**
   * Called for the current value too when that is chosen again, so it must bear a call that
   * changes nothing.
   */
  onChange: (value: Value) => void;
  /** The first one is the default. */
  options: readonly Value[];
  labelByValue?: Partial<Record<Value, string>>;
  /** Translated labels, for the values that `labelByValue` does not name. */
  labelKeyByValue?: Partial<Record<Value, I18nKey>>;
  ariaLabel?: string;
  className?: string;
  triggerClassName?: string;
  fullWidth?: boolean;
  /** Whether the button stands out while the value is not the default. */
  emphasizeNonDefault?: boolean;
  /** Whether it stands in a menu, where each control is an item. */
  isMenuItem?: boolean;
};

/** Chooses one of a few fixed values, for example to narrow or to sort a list. */
export function EnumFilterDropdown<Value extends string>({
  testId,
  value,
  onChange,
  options,
  labelByValue,
  labelKeyByValue,
  ariaLabel,
  className,
  triggerClassName,
  fullWidth = false,
  emphasizeNonDefault = true,
  isMenuItem = false,
}: EnumFilterDropdownProps<Value>) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const triggerRef = useRef<HTMLButtonElement>(null);
  // The ref covers the button and the list, so a click on either is not one outside. The focus is
  // left alone here, since the user has gone on to something else.
  const rootRef = useClickOutsideElement<HTMLDivElement>(() => setIsOpen(false));
  const name = ariaLabel ?? t(I18nKey.CONVERSATION_PANEL$FILTER_LABEL);
  // With the options "all" and "open", the value "open" stands out and "all" does not. An empty
  // list has no default to differ from, so nothing stands out.
  const isEmphasized = emphasizeNonDefault && Boolean(options[0]) && value !== options[0];

  function labelOf(option: Value): string {
    const key = labelKeyByValue?.[option];
    // A plain label wins over a translated one, and a value with neither is shown as it is.
    return labelByValue?.[option] ?? (key ? t(key) : option);
  }

  function handleKeyDown(event: KeyboardEvent) {
    // While the list is closed, Escape passes through untouched, so that a dialog or menu around
    // the filter can still close on it.
    if (!isOpen || event.key !== "Escape") return;
    // What the filter stands in may close on the same key.
    event.preventDefault();
    event.stopPropagation();
    setIsOpen(false);
    // The focus may be on an option that goes away with the list, and would be lost with it.
    triggerRef.current?.focus();
  }

  return (
    <div
      ref={rootRef}
      data-testid={testId}
      onKeyDown={handleKeyDown}
      className={cn("relative shrink-0", fullWidth ? "w-full" : "w-fit", className)}
    >
      <button
        ref={triggerRef}
        type="button"
        data-testid="dropdown-trigger"
        role={isMenuItem ? "menuitem" : undefined}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-label={name}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(
          dropdownTriggerClassName,
          fullWidth && "w-full justify-between",
          isEmphasized && "border-contrast/60 bg-contrast/10",
          triggerClassName,
        )}
      >
        <span className="whitespace-nowrap">{labelOf(value)}</span>
        <ComboboxCaret isOpen={isOpen} className="text-tertiary-alt size-4" />
      </button>
      {isOpen && (
        <div
          role="menu"
          data-testid={`${testId}-menu`}
          aria-label={name}
          className={cn(
            dropdownListClassName,
            "bg-tertiary context-menu-box-shadow absolute top-full right-0 z-50 mt-1 max-h-60 w-max min-w-full overflow-y-auto rounded-md p-1",
          )}
        >
          {options.map((option) => (
            <button
              key={option}
              type="button"
              role="menuitemradio"
              aria-checked={option === value}
              data-testid={`${testId}-${option}`}
              onClick={() => {
                onChange(option);
                // The list closes at once, without waiting for the caller to take the new value
                // over.
                setIsOpen(false);
                triggerRef.current?.focus();
              }}
              className={cn(dropdownItemClassName, option === value && "bg-interactive-selected")}
            >
              <span className="flex-1 truncate">{labelOf(option)}</span>
              {option === value && <SvgCheckmark className="size-4 shrink-0" aria-hidden />}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
