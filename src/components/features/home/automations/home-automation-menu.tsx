/*
 * Builds the menu of one automation on the home page. Entries for running, cancelling, viewing and
 * editing come from the shared hooks; turning off and pinning are added here. Choosing to turn off
 * merely opens a confirmation, whose visibility is the one piece of state, and the automation is
 * toggled after the user agrees. Pins are kept by the caller, which passes in their state and the
 * way to change it.
 */
import { type LucideProps, Pin, Power } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationActionsMenu } from "#/components/blocks/automations/automation-actions-menu.tsx";
import { useAutomationMenuItems } from "#/components/blocks/automations/use-automation-menu-items.tsx";
import { ConfirmDialog } from "#/components/shared/modals/confirm-dialog.tsx";
import { useAutomationCardActions } from "#/hooks/automations/use-automation-card-actions.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { isRunActive } from "#/utils/automations/run-outcome.ts";

/**
 * `fill` comes after the spread, so it wins over one passed in. Defined outside the component, it
 * stays the same component type from render to render and isn't mounted anew.
 */
const FilledPin = (props: LucideProps) => <Pin {...props} fill="currentColor" />;

export type PinChoice = {
  isPinned: boolean;
  /** Absent while pins can't be kept. */
  onToggle: (() => void) | undefined;
};

type HomeAutomationMenuProps = {
  automation: Automation;
  latestRun: AutomationRun | null;
  pin: PinChoice;
  buttonTestId: string;
};

/** What can be done with an automation without leaving the home page. */
export function HomeAutomationMenu({
  automation,
  latestRun,
  pin,
  buttonTestId,
}: HomeAutomationMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isTurningOff, setIsTurningOff] = useState(false);
  const { id, name } = automation;
  const actions = useAutomationCardActions(automation, latestRun);
  const menu = useAutomationMenuItems(automation, actions, automationDetailPath(id));
  // Used for the menu entry and the confirming button, so both name the act alike.
  const turnOff = t(I18nKey.AUTOMATIONS$TURN_OFF);
  // An entry that doesn't apply leaves `false` in its place, and the filter below takes out
  // exactly that value. The pin entry is there in either case, but disabled when `onToggle` is
  // absent. With a run active, the run entry is disabled even if the shared hook would allow it.
  const items = [
    // One run at a time.
    menu.run && { ...menu.run, disabled: menu.run.disabled || isRunActive(latestRun) },
    menu.cancel,
    menu.view,
    menu.edit,
    actions.canManage && { label: turnOff, icon: Power, onClick: () => setIsTurningOff(true) },
    {
      label: t(
        pin.isPinned ? I18nKey.FEATURED_AUTOMATIONS$UNPIN : I18nKey.FEATURED_AUTOMATIONS$PIN,
      ),
      icon: pin.isPinned ? FilledPin : Pin,
      disabled: !pin.onToggle,
      beginsGroup: true,
      // Does nothing without a handler, should the disabled entry be chosen all the same.
      onClick: () => pin.onToggle?.(),
    },
  ];
  return (
    <>
      <AutomationActionsMenu
        buttonTestId={buttonTestId}
        label={t(I18nKey.FEATURED_AUTOMATIONS$ROW_MENU_LABEL, { name })}
        items={items.filter((item) => item !== false)}
      />
      {isTurningOff && (
        <ConfirmDialog
          testId="turn-off-automation"
          title={t(I18nKey.AUTOMATIONS$TURN_OFF_CONFIRM_TITLE)}
          confirmLabel={turnOff}
          confirmVariant="danger"
          onCancel={() => setIsTurningOff(false)}
          onConfirm={() => {
            // The dialog closes at once and doesn't wait for the outcome of the toggle.
            setIsTurningOff(false);
            actions.toggle();
          }}
        >
          {t(I18nKey.AUTOMATIONS$TURN_OFF_CONFIRM_MESSAGE, { name })}
        </ConfirmDialog>
      )}
    </>
  );
}
