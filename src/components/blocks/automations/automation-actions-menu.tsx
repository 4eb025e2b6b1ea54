import { useTranslation } from "react-i18next";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { RowActionsMenu } from "#/components/shared/menu/row-actions-menu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export type AutomationActionsMenuItem = {
  label: string;
  icon: MenuIcon;
  onClick: () => void;
  disabled?: boolean;
};

/** All that can be done with an automation. */
export function AutomationActionsMenu({ items }: { items: readonly AutomationActionsMenuItem[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <RowActionsMenu
      buttonTestId="automation-actions-button"
      label={t(I18nKey.AUTOMATIONS$ACTIONS_MENU)}
    >
      {items.map(({ label, icon, onClick, disabled }) => (
        <MenuEntry
          key={label}
          label={label}
          icon={icon}
          onSelect={onClick}
          isDisabled={disabled ?? false}
        />
      ))}
    </RowActionsMenu>
  );
}
