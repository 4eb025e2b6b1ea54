import { Download, Factory, LoaderCircle, Power } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { AutomationActionsMenuItem } from "#/components/blocks/automations/automation-actions-menu.tsx";
import {
  FilledPlay,
  useAutomationMenuItems,
} from "#/components/blocks/automations/use-automation-menu-items.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useAutomationCardActions } from "#/hooks/automations/use-automation-card-actions.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

const AutomationActionsMenu = createLaterComponent(
  async () =>
    (await import("#/components/blocks/automations/automation-actions-menu.tsx"))
      .AutomationActionsMenu,
);

/** What the page has to ask about first, or does itself. */
export type AutomationHandlers = {
  onDelete: (automation: Automation) => void;
  onExport: (automation: Automation) => void;
  /** Absent where there are no factories, or none to choose from. */
  onChangeFactory?: (automation: Automation) => void;
};

type AutomationControlsProps = {
  automation: Automation;
  /** Of its own page. */
  address: string;
  latestRun: AutomationRun | null;
  handlers: AutomationHandlers;
};

/** All that can be done with an automation, and its start at hand. */
export function AutomationControls({
  automation,
  address,
  latestRun,
  handlers,
}: AutomationControlsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const actions = useAutomationCardActions(automation, latestRun);
  const menu = useAutomationMenuItems(automation, actions, address);
  const { canManage, isRunPending } = actions;
  const { enabled } = automation;
  const { onDelete, onExport, onChangeFactory } = handlers;
  const runNow = t(I18nKey.AUTOMATIONS$RUN_NOW);
  const items: (AutomationActionsMenuItem | false | undefined)[] = [
    menu.run,
    menu.cancel,
    menu.view,
    {
      label: t(I18nKey.AUTOMATIONS$EXPORT),
      icon: Download,
      onClick: () => onExport(automation),
    },
    menu.edit,
    onChangeFactory && {
      label: t(I18nKey.AUTOMATIONS$CHANGE_FACTORY),
      icon: Factory,
      onClick: () => onChangeFactory(automation),
    },
    actions.canToggle && {
      label: t(enabled ? I18nKey.AUTOMATIONS$TURN_OFF : I18nKey.AUTOMATIONS$TURN_ON),
      icon: Power,
      onClick: () => actions.toggle(),
    },
    canManage && {
      label: t(I18nKey.AUTOMATIONS$DELETE),
      icon: SvgUDelete,
      onClick: () => onDelete(automation),
    },
  ];

  const PlayIcon = isRunPending ? LoaderCircle : FilledPlay;
  return (
    <div className="relative flex shrink-0 items-center gap-0.5">
      {canManage && (
        <StyledTooltip content={runNow} placement="top">
          <button
            type="button"
            aria-label={runNow}
            aria-busy={isRunPending}
            disabled={isRunPending || !enabled}
            onClick={() => void actions.runNow()}
            className={cn(
              formControlMutedIconButtonClassName,
              "size-8 rounded-md disabled:pointer-events-none disabled:opacity-40",
            )}
          >
            <PlayIcon
              className={cn("size-3.5", isRunPending && "animate-spin motion-reduce:animate-none")}
              aria-hidden
            />
          </button>
        </StyledTooltip>
      )}
      <AutomationActionsMenu
        items={items.filter((item) => item !== false && item !== undefined)}
        fallback={<span className="size-8" />}
      />
    </div>
  );
}
