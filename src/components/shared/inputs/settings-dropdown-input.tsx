import { Combobox } from "@base-ui/react/combobox";
import { type ReactNode, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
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

type SettingsDropdownItem = { key: string; label: string };

type SettingsDropdownInputProps = {
  testId?: string;
  /** A form submits the visible text under it, not the key. */
  name?: string;
  label?: ReactNode;
  /** Otherwise the label, when that is text, or the name. */
  ariaLabel?: string;
  items: readonly SettingsDropdownItem[];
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
  wrapperClassName?: string;
  inputWrapperClassName?: string;
  inputClassName?: string;
};

/** A labelled field that offers a list to choose from, and narrows it while the user types. */
export function SettingsDropdownInput({
  testId,
  name,
  label,
  ariaLabel = typeof label === "string" ? label : name,
  items,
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
  wrapperClassName,
  inputWrapperClassName,
  inputClassName,
}: SettingsDropdownInputProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const [isOpen, setIsOpen] = useState(false);
  const actionsRef = useRef<Combobox.Root.Actions>(null);
  const collection = useMemo(
    () =>
      Combobox.createItems(items, {
        getValue: (item) => item.key,
        getLabel: (item) => item.label,
      }),
    [items],
  );

  const [ownKey, setOwnKey] = useState(defaultSelectedKey);
  const chosenKey = selectedKey === undefined ? ownKey : selectedKey;
  const [ownText, setOwnText] = useState(
    () => items.find(({ key }) => key === chosenKey)?.label ?? "",
  );

  function changeOpen(open: boolean) {
    setIsOpen(open);
    // The list has no closing animation that the library could wait for.
    if (!open) actionsRef.current?.unmount();
  }

  function handleValueChange(key: string | null) {
    if (key === chosenKey) return;
    setOwnKey(key);
    onSelectionChange?.(key);
  }

  function handleInputValueChange(text: string, details: Combobox.Root.ChangeEventDetails) {
    if (allowsCustomValue) {
      // The closing list would take away a text that is none of its items.
      if (details.reason === "input-clear") return details.cancel();
      if (details.reason === "input-change") setOwnKey(null);
    }
    setOwnText(text);
    onInputChange?.(text);
  }

  return (
    <label className={cn("flex w-full min-w-0 flex-col gap-2.5", wrapperClassName)}>
      {label && (
        <div className="flex items-center gap-1">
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
          <Combobox.Input
            data-testid={testId}
            name={name}
            aria-label={ariaLabel}
            placeholder={isLoading ? t(I18nKey.HOME$LOADING) : placeholder}
            required={required}
            onFocus={() => changeOpen(true)}
            onBlur={() => changeOpen(false)}
            onKeyDown={(event) => {
              // On a closed list, Escape would clear the field instead of closing the dialog.
              if (event.key === "Escape" && !isOpen) event.preventBaseUIHandler();
            }}
            className="placeholder:text-tertiary-alt min-w-0 flex-1 border-0 bg-transparent pe-3 outline-none placeholder:italic"
          />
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
            className={cn(autocompleteSelectorButtonClassName, "data-popup-open:rotate-180")}
          >
            <ComboboxCaretIcon />
          </Combobox.Trigger>
        </Combobox.InputGroup>
        <Combobox.Portal {...portalProps}>
          <Combobox.Positioner sideOffset={4} className="z-9999">
            <div
              onWheel={(event) => event.stopPropagation()}
              // The focus, and with it the list, stays while its scroll bar is dragged.
              onMouseDown={(event) => event.preventDefault()}
              className="border-border-subtle bg-tertiary context-menu-box-shadow w-(--anchor-width) rounded-xl border p-1"
            >
              <Combobox.List className="settings-combobox-list-height overflow-y-auto overscroll-contain">
                {(item: SettingsDropdownItem) => (
                  <Combobox.Item
                    key={item.key}
                    value={item.key}
                    className={cn(
                      dropdownItemClassName,
                      "data-highlighted:bg-interactive-hover data-selected:bg-interactive-selected",
                    )}
                  >
                    {item.label}
                  </Combobox.Item>
                )}
              </Combobox.List>
            </div>
          </Combobox.Positioner>
        </Combobox.Portal>
      </Combobox.Root>
    </label>
  );
}
