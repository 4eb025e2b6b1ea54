import { Combobox } from "@base-ui/react/combobox";
import { Fragment, type ReactNode, type Ref } from "react";
import { Separator } from "#/components/shared/menu/separator.tsx";
import {
  dropdownItemClassName,
  dropdownItemIconSlotClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export type DropdownOption = {
  /** Unique among the options. */
  value: string;
  label: string;
  /** What the pointer is told in place of the label. */
  title?: string;
  /** Stands before the label, for example a status dot. */
  prefix?: ReactNode;
  /** Neighbours of the same group stand under one heading. */
  group?: string;
  /** Shown instead of the label, which would repeat the heading. */
  groupLabel?: string;
  /** For screen readers, to which the heading says nothing, where the label doesn't repeat it. */
  ariaLabel?: string;
};

const HEIGHTS_BEFORE_END = 1.5;

type DropdownOptionsMenuProps = {
  isOpen: boolean;
  options: DropdownOption[];
  emptyMessage: string;
  onNearEnd?: (() => void) | undefined;
  footer?: ReactNode;
  className?: string;
  ref: Ref<HTMLDivElement>;
};

export function DropdownOptionsMenu({
  isOpen,
  options,
  emptyMessage,
  onNearEnd,
  footer,
  className,
  ref,
}: DropdownOptionsMenuProps) {
  return (
    <div
      ref={ref}
      hidden={!isOpen}
      // The focus stays in the input, and with it the menu open, until a press is complete.
      onMouseDown={(event) => event.preventDefault()}
      className={cn(
        "bg-tertiary text-contrast context-menu-box-shadow absolute left-0 z-50 flex min-w-full flex-col rounded-md p-1",
        className,
      )}
    >
      <Combobox.List
        onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
          const below = scrollHeight - scrollTop - clientHeight;
          if (below < clientHeight * HEIGHTS_BEFORE_END) onNearEnd?.();
        }}
        className={cn(dropdownListClassName, "custom-scrollbar-always min-h-0 overflow-y-auto")}
      >
        {options.map((option, index) => (
          <Fragment key={option.value}>
            {option.group && option.group !== options[index - 1]?.group && (
              <div
                role="presentation"
                className="text-muted shrink-0 truncate px-2 pt-2 pb-1 text-xs"
              >
                {option.group}
              </div>
            )}
            {/* Else it would seem to belong to the group above. */}
            {!option.group && options[index - 1]?.group && (
              <div role="presentation" className="bg-border my-1 h-px shrink-0" />
            )}
            <Combobox.Item
              value={option}
              aria-label={option.ariaLabel ?? (option.group && option.label)}
              className={cn(
                dropdownItemClassName,
                "data-highlighted:bg-interactive-hover data-selected:bg-interactive-selected outline-none",
              )}
            >
              {option.prefix && (
                <span className={dropdownItemIconSlotClassName}>{option.prefix}</span>
              )}
              <span className="truncate" title={option.title ?? option.label}>
                {(option.group && option.groupLabel) || option.label}
              </span>
            </Combobox.Item>
          </Fragment>
        ))}
      </Combobox.List>
      {options.length === 0 && <p className="text-muted p-2 text-sm italic">{emptyMessage}</p>}
      {isOpen && footer && (
        <>
          <Separator inset="menu" />
          {footer}
        </>
      )}
    </div>
  );
}
