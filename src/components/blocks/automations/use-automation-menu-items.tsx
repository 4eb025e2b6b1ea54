import { CircleStop, Eye, type LucideProps, Play } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { useAutomationCardActions } from "#/hooks/automations/use-automation-card-actions.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUEdit } from "#/icons/u-edit.tsx";
import type { Automation } from "#/types/automation.ts";

export const FilledPlay = (props: LucideProps) => <Play {...props} fill="currentColor" />;

/** What every menu of an automation offers, as far as the user may do it. */
export function useAutomationMenuItems(
  { enabled }: Pick<Automation, "enabled">,
  actions: ReturnType<typeof useAutomationCardActions>,
  /** Of its own page. */
  address: string,
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  return {
    run: actions.canManage && {
      label: t(I18nKey.AUTOMATIONS$RUN_NOW),
      icon: FilledPlay,
      disabled: actions.isRunPending || !enabled,
      onClick: () => void actions.runNow(),
    },
    // Runs begin and end while the menu is open, and the pointer is on its way to another entry.
    cancel: actions.canManage && {
      label: t(I18nKey.AUTOMATIONS$CANCEL_RUN),
      icon: CircleStop,
      disabled: !actions.canCancel,
      onClick: () => void actions.cancelRun(),
    },
    view: { label: t(I18nKey.COMMON$VIEW), icon: Eye, onClick: () => void navigate(address) },
    edit: actions.canEdit && {
      label: t(I18nKey.AUTOMATIONS$EDIT),
      icon: SvgUEdit,
      onClick: () => actions.edit(),
    },
  };
}
