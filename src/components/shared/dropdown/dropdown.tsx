import { Combobox } from "@base-ui/react/combobox";
import { type FocusEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { ComboboxCaretButton } from "#/ui/combobox-caret.tsx";
import { dropdownSearchFieldClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlSearchInputClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { type DropdownOption, DropdownOptionsMenu } from "./dropdown-options-menu.tsx";

const HOVER_CLOSE_DELAY_MS = 150;

type DropdownProps = {
  options: DropdownOption[];
  emptyMessage?: string;
  clearable?: boolean;
  loading?: boolean;
  disabled?: boolean;
  placeholder?: string;
  /** The name for screen readers, where the placeholder is none. */
  ariaLabel?: string;
  /** A later one counts only for a dropdown with a new key. */
  defaultValue?: DropdownOption;
  /** In place of `defaultValue`, where the caller keeps the choice. */
  value?: DropdownOption | null;
  onChange: (option: DropdownOption | null) => void;
  onOpenChange?: (isOpen: boolean) => void;
  /** With it the caller finds the options for a text, which otherwise narrows those that are there. */
  onQueryChange?: (query: string) => void;
  /** Told in time, so that more options are there when the user arrives. */
  onNearEnd?: () => void;
  /** False for a few options, among which nobody searches. */
  searchable?: boolean;
  /** Stands before the text, in place of the chosen option's prefix. */
  startContent?: ReactNode;
  testId?: string;
  className?: string;
  /** Stands below the options. */
  footer?: ReactNode;
  openUpward?: boolean;
  /** Shows only the menu. */
  hideTrigger?: boolean;
  defaultOpen?: boolean;
  openOnHover?: boolean;
  italicPlaceholder?: boolean;
  fitContent?: boolean;
  matchTriggerWidth?: boolean;
  /** The menu takes its place and width from the caller's positioned element. */
  anchorMenuToParent?: boolean;
  tallMenu?: boolean;
};

/** Chooses one of many options, which typing narrows down. */
export function Dropdown({
  options,
  emptyMessage = "No options",
  clearable = false,
  loading = false,
  disabled = false,
  placeholder,
  ariaLabel = placeholder ?? "Filter options",
  defaultValue,
  value,
  onChange,
  onOpenChange,
  onQueryChange,
  onNearEnd,
  searchable = true,
  startContent,
  testId,
  className,
  footer,
  openUpward = false,
  hideTrigger = false,
  defaultOpen = false,
  openOnHover = false,
  italicPlaceholder = true,
  fitContent = false,
  matchTriggerWidth = false,
  anchorMenuToParent = false,
  tallMenu = false,
}: DropdownProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(defaultOpen);
  const [query, setQuery] = useState("");
  const [ownChoice, setOwnChoice] = useState(defaultValue ?? null);
  const actionsRef = useRef<Combobox.Root.Actions>(null);
  const menuRef = useRef<HTMLDivElement>(null);
  const hoverCloseTimerRef = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hoverCloseTimerRef.current), []);

  const isDisabled = disabled || loading;
  const chosen = value === undefined ? ownChoice : value;
  // The option may have been refreshed since, for example with another status dot.
  const selected = options.find((option) => option.value === chosen?.value) ?? chosen;
  const matches = onQueryChange
    ? options
    : options.filter((option) => option.label.toLowerCase().includes(query.toLowerCase()));

  function changeQuery(text: string) {
    setQuery(text);
    onQueryChange?.(text);
  }

  function changeOpen(open: boolean) {
    if (open === isOpen) return;
    setIsOpen(open);
    if (!open) {
      changeQuery("");
      // The menu has no closing animation that the library could wait for.
      actionsRef.current?.unmount();
    }
    onOpenChange?.(open);
  }

  function handleOpenChange(open: boolean, details: Combobox.Root.ChangeEventDetails) {
    const { target } = details.event;
    const isInMenu = target instanceof Node && menuRef.current?.contains(target);
    // To the library only the list is the menu; the footer belongs to it too.
    if (details.reason === "outside-press" && isInMenu) details.cancel();
    else changeOpen(open);
  }

  function handleInputValueChange(text: string, details: Combobox.Root.ChangeEventDetails) {
    if (details.reason !== "input-change") return;
    // The closed field shows the choice. What is typed there begins a search of its own.
    const { event } = details;
    const typed = "data" in event && typeof event.data === "string" ? event.data : "";
    changeQuery(isOpen ? text : typed);
  }

  function handleValueChange(
    option: DropdownOption | null,
    details: Combobox.Root.ChangeEventDetails,
  ) {
    // An emptied field searches for everything. It does not take the choice back.
    if (details.reason === "input-clear" || option?.value === chosen?.value) return;
    setOwnChoice(option);
    onChange(option);
  }

  function handleBlur(event: FocusEvent<HTMLDivElement>) {
    if (!event.currentTarget.contains(event.relatedTarget)) changeOpen(false);
  }

  const input = (
    <Combobox.Input
      placeholder={placeholder}
      title={selected?.title ?? selected?.label}
      aria-label={ariaLabel}
      readOnly={!searchable}
      onKeyDown={(event) => {
        // On a closed menu, Escape would take the choice back.
        if (event.key === "Escape" && !isOpen) event.preventBaseUIHandler();
        // In an open menu without a match, it would submit the form around it with the earlier choice.
        if (event.key === "Enter" && isOpen) event.preventDefault();
      }}
      {...(hideTrigger
        ? { tabIndex: -1, className: "sr-only" }
        : {
            className: cn(
              formControlSearchInputClassName,
              "text-contrast disabled:text-muted px-0",
              fitContent ? "field-sizing-content flex-none whitespace-nowrap" : "truncate",
              italicPlaceholder && "placeholder:italic",
              isDisabled && "cursor-not-allowed",
            ),
          })}
    />
  );

  return (
    <Combobox.Root
      items={matches}
      filter={null}
      value={selected}
      isItemEqualToValue={(option, value) => option.value === value.value}
      onValueChange={handleValueChange}
      inputValue={isOpen ? query : (selected?.label ?? "")}
      onInputValueChange={handleInputValueChange}
      open={isOpen}
      onOpenChange={handleOpenChange}
      actionsRef={actionsRef}
      autoHighlight
      disabled={isDisabled}
    >
      <div
        data-testid={testId}
        data-serves-field=""
        onBlur={handleBlur}
        onMouseEnter={() => {
          clearTimeout(hoverCloseTimerRef.current);
          if (openOnHover && !isDisabled) changeOpen(true);
        }}
        onMouseLeave={() => {
          if (!openOnHover) return;
          hoverCloseTimerRef.current = setTimeout(() => changeOpen(false), HOVER_CLOSE_DELAY_MS);
        }}
        className={cn(
          !anchorMenuToParent && "relative",
          fitContent ? "inline-block w-fit" : "w-full",
        )}
      >
        {hideTrigger ? (
          input
        ) : (
          <Combobox.InputGroup
            className={cn(
              dropdownSearchFieldClassName,
              fitContent && "w-fit",
              isDisabled && "cursor-not-allowed opacity-60",
              className,
            )}
          >
            {startContent ?? selected?.prefix}
            {input}
            {loading && (
              <span
                data-testid="dropdown-loading"
                className="border-t-contrast size-4 shrink-0 animate-spin rounded-full border-2 border-transparent"
              />
            )}
            {clearable && selected && (
              <Combobox.Clear
                data-testid="dropdown-clear"
                aria-label={t(I18nKey.COMMON$CLEAR_SELECTION)}
              >
                <SvgXMark className="size-3.5" aria-hidden />
              </Combobox.Clear>
            )}
            {/* The input does the same for the keyboard and for screen readers. */}
            <Combobox.Trigger
              aria-hidden
              // The library takes it out of the order only after it is shown.
              tabIndex={-1}
              data-testid="dropdown-trigger"
              render={<ComboboxCaretButton isOpen={isOpen} className="text-current" />}
            />
          </Combobox.InputGroup>
        )}
        <DropdownOptionsMenu
          ref={menuRef}
          isOpen={isOpen}
          options={matches}
          emptyMessage={emptyMessage}
          onNearEnd={onNearEnd}
          footer={footer}
          className={cn(
            openUpward ? "bottom-full mb-1" : "top-full mt-1",
            matchTriggerWidth ? "w-full" : "w-max",
            !fitContent && !matchTriggerWidth && "dropdown-menu-width",
            tallMenu ? "max-h-[min(24rem,45dvh)]" : "max-h-60",
          )}
        />
      </div>
    </Combobox.Root>
  );
}
