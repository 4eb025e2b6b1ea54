/*
 * Turns a list of actions into the entries of a row menu, in the order given. The caller supplies
 * texts and handlers; the menu adds separators and a default label.
 */
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { RowActionsMenu } from "#/components/shared/menu/row-actions-menu.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export type AutomationActionsMenuItem = {
  /**
   * Also the React key of the entry, so two items of one menu must not share a label.
   */
  label: string;
  icon: MenuIcon;
  onClick: () => void;
  disabled?: boolean;
  /** A line sets it apart from those above. */
  beginsGroup?: boolean;
};

/** All that can be done with an automation. */
export function AutomationActionsMenu({
  items,
  label,
  buttonTestId = "automation-actions-button",
}: {
  /**
   * An item with beginsGroup draws its line even when it comes first.
   */
  items: readonly AutomationActionsMenuItem[];
  /** Where several menus stand one below the other. */
  label?: string;
  /**
   * Worth setting where a test has to tell several menus apart.
   */
  buttonTestId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <RowActionsMenu
      buttonTestId={buttonTestId}
      label={label ?? t(I18nKey.AUTOMATIONS$ACTIONS_MENU)}
    >
      {items.map(({ label: text, icon, onClick, disabled = false, beginsGroup }) => (
        <Fragment key={text}>
          {beginsGroup && <Separator inset="menu" />}
          <MenuEntry label={text} icon={icon} onSelect={onClick} isDisabled={disabled} />
        </Fragment>
      ))}
    </RowActionsMenu>
  );
}
