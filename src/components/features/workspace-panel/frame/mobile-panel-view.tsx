import { ChevronLeft } from "lucide-react";
import { useLayoutEffect } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { WorkspacePanel } from "./workspace-panel.tsx";

function setPanelShown(isShown: boolean): void {
  const { setHasRightPanelToggled, setIsRightPanelShown } = useConversationStore.getState();
  setHasRightPanelToggled(isShown);
  setIsRightPanelShown(isShown);
}

/** The panel in a narrow window, where it takes the place of the chat. */
export function MobilePanelView({
  onNavigateBack,
  onBuildPlan,
}: {
  onNavigateBack: () => void;
  onBuildPlan: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Its end comes before the effects of what takes its place, which may show the panel again.
  useLayoutEffect(() => {
    setPanelShown(true);
    return () => setPanelShown(false);
  }, []);
  return (
    <WorkspacePanel onBuildPlan={onBuildPlan}>
      <button
        type="button"
        data-testid="panel-back-button"
        aria-label={t(I18nKey.COMMON$BACK)}
        onClick={onNavigateBack}
        className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
      >
        <ChevronLeft className="size-5 rtl:-scale-x-100" aria-hidden />
      </button>
    </WorkspacePanel>
  );
}
