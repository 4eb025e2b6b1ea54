import type { ComponentType, ReactNode, SVGProps } from "react";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { cn } from "#/utils/cn.ts";

export type MenuIcon = ComponentType<SVGProps<SVGSVGElement>>;

type LayoutMenuItemProps = {
  icon: MenuIcon;
  label: string;
  /** Missing where the item does something once, rather than being on or off. */
  selected?: boolean;
  /** "radio" for one of several that exclude each other; the others differ in their looks only. */
  variant?: "radio" | "check" | "toggle";
  disabled?: boolean;
  isDestructive?: boolean;
  /** Of an item that shows and hides others. */
  "aria-expanded"?: boolean;
  onSelect: () => void;
  /** A control of its own, at the end of the row. */
  children?: ReactNode;
};

/** A row of the menu and of the dialog in which the list's looks are chosen. */
export function LayoutMenuItem({
  icon: Icon,
  label,
  selected,
  variant = "radio",
  disabled = false,
  isDestructive = false,
  onSelect,
  children,
  ...attributes
}: LayoutMenuItemProps) {
  const stateRole = variant === "radio" ? "menuitemradio" : "menuitemcheckbox";
  return (
    <div
      className={cn(
        "relative flex min-h-8 w-full items-center gap-2 rounded px-2 text-sm pointer-coarse:min-h-11",
        disabled ? "opacity-50" : "hover:bg-contrast/8 has-[>:focus-visible]:bg-contrast/8",
        isDestructive ? "text-danger-soft-foreground" : "text-foreground",
      )}
    >
      <button
        {...attributes}
        type="button"
        role={selected === undefined ? "menuitem" : stateRole}
        aria-checked={selected}
        disabled={disabled}
        onClick={onSelect}
        // Reaches over the whole row, below the other control.
        className="focus-visible:after:outline-focus flex min-w-0 flex-1 cursor-pointer items-center gap-2 text-start outline-none after:absolute after:inset-0 after:rounded focus-visible:after:outline-1 focus-visible:after:-outline-offset-1 disabled:cursor-not-allowed"
      >
        <Icon aria-hidden className={cn("size-3.5 shrink-0", !isDestructive && "text-muted")} />
        <span className="truncate">{label}</span>
      </button>
      {children}
      {variant === "toggle" && <ToggleSwitchVisual enabled={selected === true} size="sm" />}
      {variant !== "toggle" && selected && (
        <SvgCheckmark className="size-3.5 shrink-0" aria-hidden />
      )}
    </div>
  );
}
