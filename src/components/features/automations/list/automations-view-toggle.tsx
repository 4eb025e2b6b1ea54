/*
 * Shows a button with the icon of the present view, which opens a menu to choose between grid and
 * list. The value belongs to the parent: a choice goes out through onChange, and the button's icon
 * and the check mark move only when the new value comes back in.
 */
import { Menu } from "@base-ui/react/menu";
import { LayoutGrid, List } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { menuItemClassName, menuPopupClassName } from "#/components/shared/menu/menu-entry.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import type { AutomationViewMode } from "#/utils/automations/automations-view-mode.ts";
import { dropdownTriggerClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Shared by the button and the menu entries, so both show the same icon for a mode. The order in
 * the menu comes from the array in the component instead, so a further mode has to be added in
 * both places.
 */
const MODES = {
  grid: { Icon: LayoutGrid, labelKey: I18nKey.AUTOMATIONS$VIEW_GRID },
  list: { Icon: List, labelKey: I18nKey.AUTOMATIONS$VIEW_LIST },
};

type AutomationsViewToggleProps = {
  value: AutomationViewMode;
  onChange: (mode: AutomationViewMode) => void;
  /**
   * Applies to the whole menu, so the button is dimmed and cannot open it.
   */
  isDisabled: boolean;
};

export function AutomationsViewToggle({ value, onChange, isDisabled }: AutomationsViewToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  // Renamed because the entries below each take an Icon of their own from the same table.
  const { Icon: CurrentIcon } = MODES[value];
  return (
    <Menu.Root modal={false} disabled={isDisabled}>
      <Menu.Trigger
        data-testid="automations-view-toggle"
        aria-label={t(I18nKey.AUTOMATIONS$VIEW_MODE)}
        className={cn(
          dropdownTriggerClassName,
          "size-9 shrink-0 justify-center p-0 disabled:cursor-not-allowed disabled:opacity-50",
        )}
      >
        <CurrentIcon className="size-4" aria-hidden />
      </Menu.Trigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner sideOffset={4} align="end" collisionPadding={8} className="z-50">
          <Menu.Popup className={cn(menuPopupClassName, "min-w-40")}>
            <Menu.RadioGroup value={value} onValueChange={onChange}>
              {(["grid", "list"] as const).map((mode) => {
                // The name needs its capital: JSX takes a lower-case tag for an HTML element. The
                // item below sets closeOnClick since a Base UI radio item otherwise leaves the
                // menu open after a choice.
                const { Icon, labelKey } = MODES[mode];
                return (
                  <Menu.RadioItem
                    key={mode}
                    value={mode}
                    closeOnClick
                    className={menuItemClassName}
                  >
                    <Icon className="text-muted size-4 shrink-0" aria-hidden />
                    <span className="flex-1">{t(labelKey)}</span>
                    <Menu.RadioItemIndicator>
                      <SvgCheckmark className="size-3.5 shrink-0" aria-hidden />
                    </Menu.RadioItemIndicator>
                  </Menu.RadioItem>
                );
              })}
            </Menu.RadioGroup>
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
