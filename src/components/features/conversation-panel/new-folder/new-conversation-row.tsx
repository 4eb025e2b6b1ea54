/*
 * Draws one item of the menu as a button with a folder icon; the menu around it decides what
 * selecting does and when the item is disabled.
 */
import { Folder } from "lucide-react";
import type { Ref } from "react";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

type NewConversationRowProps = {
  label: string;
  /**
   * The full text behind a label that may be cut off or short, such as a path, or the reason why
   * the row is disabled.
   */
  title?: string | undefined;
  disabled: boolean;
  onSelect: () => void;
  /**
   * Lets the menu put the focus on a folder that was just added.
   */
  ref?: Ref<HTMLButtonElement> | undefined;
};

/** Starts a conversation in the folder or repository that it names. */
export function NewConversationRow({
  label,
  title,
  disabled,
  onSelect,
  ref,
}: NewConversationRowProps) {
  return (
    <button
      ref={ref}
      type="button"
      role="menuitem"
      title={title}
      disabled={disabled}
      onClick={onSelect}
      className={cn(contextMenuItemClassName, "-outline-offset-2 pointer-coarse:min-h-11")}
    >
      <IconMenuLabel icon={<Folder />} text={label} />
    </button>
  );
}
