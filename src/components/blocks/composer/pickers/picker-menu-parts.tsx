/*
 * Holds the parts that the picker menus share: a caption, a row for one choice and a link to the
 * settings. They handle no arrow keys themselves; a host that wants these applies moveThroughRows
 * to the element around them.
 */
import type { ReactNode } from "react";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { SvgSettingsGear } from "#/icons/settings-gear.tsx";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export function PickerCaption({ children }: { children: ReactNode }) {
  return <p className="text-muted px-2 pt-1.5 pb-1 text-xs font-medium">{children}</p>;
}

/** One of several, of which one is current. */
export function PickerRow({
  icon,
  name,
  title = name,
  isCurrent,
  isDisabled,
  onSelect,
  children,
}: {
  icon?: ReactNode;
  name: string;
  /**
   * The name may be truncated in the row, so by default the title repeats it in full. Rows of LLM
   * profiles give the model instead.
   */
  title?: string;
  isCurrent: boolean;
  /**
   * Blocks the click and also takes the row out of those that moveThroughRows finds.
   */
  isDisabled?: boolean;
  onSelect: () => void;
  /** Below the name. */
  children?: ReactNode;
}) {
  // When not current, aria-current is left out rather than set to false, because the label in
  // ModelOfProfile changes its colour on the mere presence of the attribute.
  return (
    <button
      type="button"
      title={title}
      disabled={isDisabled}
      aria-current={isCurrent || undefined}
      onClick={onSelect}
      className={cn(contextMenuItemClassName, isCurrent && "bg-interactive-selected")}
    >
      {icon}
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate">
          <RevealedText>{name}</RevealedText>
        </span>
        {children}
      </span>
      {isCurrent && <SvgCheckmark aria-hidden className="size-4 shrink-0" />}
    </button>
  );
}

/** Leads to where the choices are made. */
export function PickerSettingsLink({
  to,
  label,
  onClose,
}: {
  to: string;
  label: string;
  /**
   * Runs on the click that follows the link, so the menu doesn't stay open over it.
   */
  onClose: () => void;
}) {
  return (
    <NavigationLink to={to} onClick={onClose} className={contextMenuItemClassName}>
      <IconMenuLabel icon={<SvgSettingsGear className="size-4" />} text={label} />
    </NavigationLink>
  );
}
