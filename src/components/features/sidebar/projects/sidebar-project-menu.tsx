/*
 * Builds the menu of one project row, a single section with board, rename and delete, each of
 * which just calls back to the row. The menu hangs on the button behind buttonRef unless a point
 * is given, in which case a virtual anchor takes its place. No state is kept here: the caller
 * mounts the menu to open it and has to unmount it on onClose.
 */
import { SquareKanban } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { ButtonMenu } from "#/components/shared/menu/button-menu.tsx";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { SvgUEdit } from "#/icons/u-edit.tsx";

type SidebarProjectMenuProps = {
  buttonRef: RefObject<HTMLButtonElement | null>;
  buttonId: string;
  /** Where the pointer was that has opened it, if it wasn't on the button. */
  point?: { x: number; y: number } | undefined;
  isOpenedByKey: boolean;
  onOpenBoard: () => void;
  onRename: () => void;
  onDelete: () => void;
  onClose: () => void;
};

/**
 * With a point of x 40 and y 90 the anchor is a DOMRect at (40, 90) whose width and height default
 * to 0, so the menu starts where the pointer was. An undefined point spreads to no props at all.
 */
export function SidebarProjectMenu({
  point,
  onOpenBoard,
  onRename,
  onDelete,
  ...menu
}: SidebarProjectMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ButtonMenu
      {...menu}
      {...(point && {
        anchor: { getBoundingClientRect: () => new DOMRect(point.x, point.y) },
        align: "start",
      })}
      sections={[
        [
          <MenuEntry
            key="board"
            icon={SquareKanban}
            label={t(I18nKey.PROJECTS$BOARD)}
            onSelect={onOpenBoard}
          />,
          <MenuEntry
            key="rename"
            icon={SvgUEdit}
            label={t(I18nKey.BUTTON$RENAME)}
            onSelect={onRename}
          />,
          <MenuEntry
            key="delete"
            icon={SvgUDelete}
            label={t(I18nKey.PROJECTS$DELETE)}
            onSelect={onDelete}
          />,
        ],
      ]}
    />
  );
}
