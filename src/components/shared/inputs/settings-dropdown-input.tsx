import { Combobox } from "@base-ui/react/combobox";
import { Fragment, type ReactNode, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { isFocusReturning } from "#/components/shared/modals/pass-focus.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { autocompleteSelectorButtonClassName, ComboboxCaretIcon } from "#/ui/combobox-caret.tsx";
import { dropdownItemClassName } from "#/utils/classes/dropdown-classes.ts";
import {
  formControlFieldShellClassName,
  formControlSettingsFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { OptionalTag } from "./optional-tag.tsx";

type SettingsDropdownItem = {
  key: string;
  label: string;
  /** Stands after the label in the list. */
  tag?: ReactNode;
  /** Done in place of choosing it. It stands apart from the choices above it. */
  onPress?: () => void;
};

/** Its heading is shown even when it has no items. */
export type SettingsDropdownSection = { heading: string; items: readonly SettingsDropdownItem[] };

type SettingsDropdownInputProps = {
  testId?: string;
  /** A form submits the visible text under it, not the key. */
  name?: string;
  label?: ReactNode;
  /** Otherwise the label, when that is text, or the name. */
  ariaLabel?: string;
  items?: readonly SettingsDropdownItem[];
  /** In place of the items, where they belong under headings. */
  sections?: readonly SettingsDropdownSection[];
  placeholder?: string;
  showOptionalTag?: boolean;
  isDisabled?: boolean;
  isLoading?: boolean;
  defaultSelectedKey?: string | null;
  selectedKey?: string | null;
  inputValue?: string;
  isClearable?: boolean;
  /** Whether the field keeps a text that is none of the items. */
  allowsCustomValue?: boolean;
  required?: boolean;
  onSelectionChange?: (key: string | null) => void;
  onInputChange?: (text: string) => void;
  /** Stands before the text, inside the field. */
  startContent?: ReactNode;
  /** Follows the chosen item's label, inside the field. */
  selectionTag?: ReactNode;
  endContent?: ReactNode;
  wrapperClassName?: string;
  inputWrapperClassName?: string;
  inputClassName?: string;
};

const NO_ITEMS: readonly SettingsDropdownItem[] = [];

const showAll = () => true;

const SECTION_HEADING_CLASS = "text-muted px-2 pt-2 pb-1 text-xs";

const renderItem = ({ key, label, tag, onPress }: SettingsDropdownItem) => (
  <Fragment key={key}>
    {onPress && <Separator inset="menu" className="first:hidden" />}
    <Combobox.Item
      value={key}
      className={cn(
        dropdownItemClassName,
        "data-highlighted:bg-interactive-hover data-selected:bg-interactive-selected",
      )}
    >
      {label}
      {tag}
    </Combobox.Item>
  </Fragment>
);

function renderSection({ heading, items }: SettingsDropdownSection) {
  return (
    <Combobox.Group key={heading} items={items}>
      <Combobox.GroupLabel className={SECTION_HEADING_CLASS}>{heading}</Combobox.GroupLabel>
      <Combobox.Collection>{renderItem}</Combobox.Collection>
    </Combobox.Group>
  );
}

/** A labelled field that offers a list to choose from, and narrows it while the user types. */
export function SettingsDropdownInput({
  testId,
  name,
  label,
  ariaLabel = typeof label === "string" ? label : name,
  sections,
  items = NO_ITEMS,
  placeholder,
  showOptionalTag,
  isDisabled,
  isLoading,
  defaultSelectedKey = null,
  selectedKey,
  inputValue,
  isClearable = true,
  allowsCustomValue,
  required,
  onSelectionChange,
  onInputChange,
  startContent,
  selectionTag,
  endContent,
  wrapperClassName,
  inputWrapperClassName,
  inputClassName,
}: SettingsDropdownInputProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const [isOpen, setIsOpen] = useState(false);
  /** Until the user types, a text of his own hides none of the choices. */
  const [hasTyped, setHasTyped] = useState(false);
  const actionsRef = useRef<Combobox.Root.Actions>(null);
  const collection = useMemo(
    () =>
      Combobox.createItems<SettingsDropdownItem, string>(sections ?? items, {
        getValue: (item) => item.key,
        getLabel: (item) => item.label,
      }),
    [sections, items],
  );
  const allItems = sections?.flatMap((section) => section.items) ?? items;

  const [ownKey, setOwnKey] = useState(defaultSelectedKey);
  const chosenKey = selectedKey === undefined ? ownKey : selectedKey;
  const chosenLabel = allItems.find(({ key }) => key === chosenKey)?.label ?? "";
  const [ownText, setOwnText] = useState(chosenLabel);

  function changeOpen(open: boolean) {
    setIsOpen(open);
    // The list has no closing animation that the library could wait for.
    if (open) return;
    setHasTyped(false);
    actionsRef.current?.unmount();
  }

  function handleValueChange(key: string | null, details: Combobox.Root.ChangeEventDetails) {
    if (key === chosenKey) return;
    const { onPress } = allItems.find((item) => item.key === key) ?? {};
    if (onPress) {
      details.cancel();
      changeOpen(false);
      return onPress();
    }
    setOwnKey(key);
    onSelectionChange?.(key);
  }

  function handleInputValueChange(text: string, details: Combobox.Root.ChangeEventDetails) {
    if (allowsCustomValue) {
      // The closing list would take away a text that is none of its items.
      if (details.reason === "input-clear") return details.cancel();
      if (details.reason === "input-change") setOwnKey(null);
    }
    if (details.reason === "input-change") setHasTyped(true);
    setOwnText(text);
    onInputChange?.(text);
  }

  return (
    <label className={cn("flex w-full min-w-0 flex-col gap-2.5", wrapperClassName)}>
      {label && (
        <div className="flex items-center gap-2">
          <span className="text-sm">{label}</span>
          {showOptionalTag && <OptionalTag />}
        </div>
      )}
      <Combobox.Root
        items={collection}
        // The items of a chosen key may still be on their way.
        itemToStringLabel={() => ""}
        value={chosenKey}
        onValueChange={handleValueChange}
        inputValue={inputValue ?? (allowsCustomValue ? ownText : undefined)}
        onInputValueChange={handleInputValueChange}
        filter={hasTyped ? undefined : showAll}
        // Enter would else send the form around the field, and drop what the user has typed.
        autoHighlight={!allowsCustomValue}
        open={isOpen}
        onOpenChange={changeOpen}
        actionsRef={actionsRef}
        disabled={isDisabled || isLoading}
      >
        <Combobox.InputGroup
          className={cn(
            formControlFieldShellClassName,
            formControlSettingsFieldClassName,
            "pe-0 data-disabled:cursor-not-allowed data-disabled:opacity-60",
            inputWrapperClassName,
            inputClassName,
          )}
        >
          {startContent}
          <span className="relative flex min-w-0 flex-1 items-center">
            <Combobox.Input
              data-testid={testId}
              name={name}
              aria-label={ariaLabel}
              placeholder={isLoading ? t(I18nKey.HOME$LOADING) : placeholder}
              required={required}
              onFocus={({ currentTarget }) => {
                if (!isFocusReturning()) changeOpen(true);
                if (allowsCustomValue) return;
                // A choice is replaced, a text of one's own edited. The press that gives the focus sets
                // the cursor afterwards. Who types before that must not lose what he has typed.
                const { value } = currentTarget;
                currentTarget.select();
                requestAnimationFrame(() => {
                  // Selecting would take the focus from a dialog that has opened meanwhile.
                  const isFocused = document.activeElement === currentTarget;
                  if (isFocused && currentTarget.value === value) currentTarget.select();
                });
              }}
              onBlur={() => changeOpen(false)}
              onKeyDown={(event) => {
                // On a closed list, Escape would clear the field instead of closing the dialog.
                if (event.key === "Escape" && !isOpen) event.preventBaseUIHandler();
              }}
              className="placeholder:text-tertiary-alt w-full min-w-0 border-0 bg-transparent pe-3 text-ellipsis outline-none placeholder:italic"
            />
            {selectionTag && ownText === chosenLabel && (
              <span className="pointer-events-none absolute inset-0 flex items-center gap-2">
                {/* Takes the room of the same text in the input below it. */}
                <span className="invisible truncate">{ownText}</span>
                {selectionTag}
              </span>
            )}
          </span>
          {endContent}
          {isClearable && !isLoading && (
            <Combobox.Clear
              keepMounted
              aria-label={t(I18nKey.COMMON$CLEAR_SELECTION)}
              className="flex size-4 items-center justify-center opacity-60 transition-opacity hover:opacity-100 motion-reduce:transition-none"
            >
              ×
            </Combobox.Clear>
          )}
          {/* The input does the same for the keyboard and for screen readers. */}
          <Combobox.Trigger
            aria-hidden
            // The library takes it out of the order only after it is shown.
            tabIndex={-1}
            className={cn(autocompleteSelectorButtonClassName, "data-popup-open:rotate-180")}
          >
            <ComboboxCaretIcon />
          </Combobox.Trigger>
        </Combobox.InputGroup>
        <Combobox.Portal {...portalProps}>
          <Combobox.Positioner sideOffset={4} className="z-9999 data-empty:hidden">
            <div
              onWheel={(event) => event.stopPropagation()}
              // The focus, and with it the list, stays while its scroll bar is dragged.
              onMouseDown={(event) => event.preventDefault()}
              className="border-border-subtle bg-tertiary context-menu-box-shadow w-(--anchor-width) rounded-xl border p-1"
            >
              <Combobox.List className="settings-combobox-list-height overflow-y-auto overscroll-contain">
                {sections
                  ?.filter((section) => section.items.length === 0)
                  .map(({ heading }) => (
                    <div key={heading} role="presentation" className={SECTION_HEADING_CLASS}>
                      {heading}
                    </div>
                  ))}
                <Combobox.Collection>{sections ? renderSection : renderItem}</Combobox.Collection>
              </Combobox.List>
            </div>
          </Combobox.Positioner>
        </Combobox.Portal>
      </Combobox.Root>
    </label>
  );
}
