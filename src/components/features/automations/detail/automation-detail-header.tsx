/*
 * Shows the head of an automation's page, with its name, state badge, a few direct buttons and a
 * menu for the other actions. Permissions decide which controls exist, while the automation's
 * state and pending requests disable some of those that do. The actions hook, the keep-alive
 * switch and the export and download mutations do the work; changing the factory or the run-as,
 * viewing the store and deleting are handed to the parent through callbacks.
 */
import {
  ArrowLeftRight,
  CircleStop,
  Database,
  Download,
  Play,
  Power,
  Server,
  Tag,
} from "lucide-react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { AutomationActionsMenuItem } from "#/components/blocks/automations/automation-actions-menu.tsx";
import { AutomationPageHeader } from "#/components/blocks/automations/automation-page-header.tsx";
import { AutomationStateBadge } from "#/components/blocks/automations/automation-state-badge.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationCardActions } from "#/hooks/automations/use-automation-card-actions.ts";
import { useAutomationEditPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { useAutomationRuns } from "#/hooks/automations/use-automation-runs.ts";
import { useExportAutomation } from "#/hooks/automations/use-export-automation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { SvgUEdit } from "#/icons/u-edit.tsx";
import type { Automation } from "#/types/automation.ts";
import { ToggleSwitch } from "#/ui/toggle-switch.tsx";
import {
  isContinueConversationTrigger,
  isDraftAutomation,
} from "#/utils/automations/automation-state.ts";
import { useDownloadTarball } from "./use-download-tarball.ts";
import { useKeepAliveSwitch } from "./use-keep-alive-switch.ts";

/**
 * The dynamic import lets the bundler split the menu's code from the header. The header passes an
 * empty span of a fixed size as the fallback, so that a place is held in the row.
 */
const AutomationActionsMenu = createLaterComponent(
  async () =>
    (await import("#/components/blocks/automations/automation-actions-menu.tsx"))
      .AutomationActionsMenu,
);

/** Whether the user can choose if the sandbox outlives the runs. */
function useHasKeepAlive(automation: Automation): boolean {
  const { backend } = useActiveBackend();
  const { canEdit } = useAutomationEditPermissions(automation);
  // All of these must hold. The test against null is about presence: an automation whose
  // keep_alive is false still gets the entry, so that it can be turned on, while null or undefined
  // leaves it out.
  return (
    offers(backend, "sandboxes") &&
    canEdit &&
    automation.keep_alive != null &&
    !isDraftAutomation(automation) &&
    !isContinueConversationTrigger(automation)
  );
}

/**
 * The optional callbacks double as switches: an undefined one removes its menu entry, so the
 * parent controls these entries by what it passes.
 */
type AutomationDetailHeaderProps = {
  automation: Automation;
  backTo: string;
  /** Absent for those who may not do it. */
  onChangeFactory?: (() => void) | undefined;
  onChangeRunAs?: (() => void) | undefined;
  /** Absent where the backend has none. */
  onViewStore?: (() => void) | undefined;
  /**
   * Required, unlike the callbacks above, because canManage decides here whether the entry
   * appears.
   */
  onDelete: () => void;
};

/** The automation's name and all that can be done with it. */
export function AutomationDetailHeader({
  automation,
  backTo,
  onChangeFactory,
  onChangeRunAs,
  onViewStore,
  onDelete,
}: AutomationDetailHeaderProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Until the runs have loaded, or when there are none, the actions hook below gets undefined in
  // place of the first run.
  const { data: runs } = useAutomationRuns(automation.id);
  // The flags are taken out by name, and `actions` gathers what is left, of which runNow,
  // cancelRun, toggle and edit are used here.
  const { canManage, canEdit, canToggle, canCancel, isRunPending, ...actions } =
    useAutomationCardActions(automation, runs?.runs[0]);
  const hasKeepAlive = useHasKeepAlive(automation);
  // Called even where the entry isn't offered, since hooks must run in the same order on each
  // render. Only hasKeepAlive decides whether the user sees it.
  const { toggleKeepAlive, isKeepAlivePending } = useKeepAliveSwitch(automation);
  const { mutate: exportAutomation } = useExportAutomation();
  const { mutate: downloadTarball } = useDownloadTarball();
  const { enabled, keep_alive } = automation;
  // Names what a click will do and not the present state: an enabled automation gets the text for
  // turning off. The menu entry and the switch share it.
  const toggleLabel = t(enabled ? I18nKey.AUTOMATIONS$TURN_OFF : I18nKey.AUTOMATIONS$TURN_ON);
  // An entry that doesn't apply is false and is filtered out before rendering, which keeps the
  // order fixed for the others. The filter removes nothing but false, so the callbacks are
  // compared with undefined; a bare `onViewStore && {...}` would let undefined through to the
  // menu.
  const items: (AutomationActionsMenuItem | false)[] = [
    canManage && {
      label: t(I18nKey.AUTOMATIONS$CANCEL_RUN),
      icon: CircleStop,
      // Shown to everyone with canManage and merely disabled when canCancel is false, so the entry
      // keeps its place. `void` marks the result as deliberately not awaited.
      onClick: () => void actions.cancelRun(),
      disabled: !canCancel,
    },
    {
      label: t(I18nKey.AUTOMATIONS$EXPORT),
      icon: Download,
      // This entry and the tarball download have no condition, so the menu has at least these two.
      onClick: () => exportAutomation(automation),
    },
    {
      label: t(I18nKey.AUTOMATIONS$DOWNLOAD_TARBALL),
      icon: Download,
      onClick: () => downloadTarball(automation),
    },
    canToggle && { label: toggleLabel, icon: Power, onClick: () => actions.toggle() },
    hasKeepAlive && {
      label: t(
        keep_alive
          ? I18nKey.AUTOMATIONS$STOP_KEEPING_SANDBOX_ALIVE
          : I18nKey.AUTOMATIONS$KEEP_SANDBOX_ALIVE,
      ),
      icon: Server,
      onClick: toggleKeepAlive,
      disabled: isKeepAlivePending,
    },
    onChangeFactory !== undefined && {
      label: t(I18nKey.AUTOMATIONS$CHANGE_FACTORY),
      icon: Tag,
      onClick: onChangeFactory,
    },
    onChangeRunAs !== undefined && {
      label: t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS),
      icon: ArrowLeftRight,
      onClick: onChangeRunAs,
    },
    onViewStore !== undefined && {
      label: t(I18nKey.AUTOMATIONS$DETAIL$KV_VIEW_STORE),
      icon: Database,
      onClick: onViewStore,
    },
    canManage && { label: t(I18nKey.AUTOMATIONS$DELETE), icon: SvgUDelete, onClick: onDelete },
  ];
  // Running needs canManage and is disabled while the automation is turned off or a run is
  // pending; in the latter case the label changes as well. Editing needs canEdit alone. Turning on
  // and off is offered twice, as a switch and in the menu, both bound to canToggle and the same
  // action.
  return (
    <AutomationPageHeader
      title={automation.name}
      backTo={backTo}
      badge={<AutomationStateBadge automation={automation} />}
    >
      {canManage && (
        <BrandButton
          type="button"
          variant="secondary"
          isDisabled={!enabled || isRunPending}
          startContent={<Play className="size-4" aria-hidden />}
          onClick={() => void actions.runNow()}
        >
          {t(isRunPending ? I18nKey.AUTOMATIONS$STARTING : I18nKey.AUTOMATIONS$RUN_NOW)}
        </BrandButton>
      )}
      {canEdit && (
        <BrandButton
          type="button"
          variant="secondary"
          startContent={<SvgUEdit className="size-4" aria-hidden />}
          onClick={() => actions.edit()}
        >
          {t(I18nKey.AUTOMATIONS$EDIT)}
        </BrandButton>
      )}
      {canToggle && (
        <ToggleSwitch enabled={enabled} label={toggleLabel} onToggle={() => actions.toggle()} />
      )}
      <AutomationActionsMenu
        items={items.filter((item) => item !== false)}
        fallback={<span className="size-8" />}
      />
    </AutomationPageHeader>
  );
}
