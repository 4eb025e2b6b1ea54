import { ChevronLeft } from "lucide-react";
import { type MouseEvent, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { giveFocus } from "#/components/shared/modals/pass-focus.ts";
import { PANEL_TOGGLE_ID } from "#/hooks/use-select-conversation-tab.ts";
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

/** What had the focus went with the chat. Whoever goes back by key gets it back on the button for the panel. */
function useKeyboardFocus() {
  const panelRef = useRef<HTMLDivElement>(null);
  const isLeftByKey = useRef(false);
  const returnFocus = useEffectEvent(() => {
    // After the message box, which takes the focus when it appears.
    if (isLeftByKey.current) {
      queueMicrotask(() => document.getElementById(PANEL_TOGGLE_ID)?.focus());
    }
  });
  useEffect(() => {
    // Not to a button: the agent may have opened the panel while the user was typing.
    if (panelRef.current && document.activeElement === document.body) giveFocus(panelRef.current);
    return () => returnFocus();
  }, []);
  const noteClick = ({ detail: clicks }: MouseEvent) => {
    isLeftByKey.current = clicks === 0;
  };
  return { panelRef, noteClick };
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
  const { panelRef, noteClick } = useKeyboardFocus();
  // Its end comes before the effects of what takes its place, which may show the panel again.
  useLayoutEffect(() => {
    setPanelShown(true);
    return () => setPanelShown(false);
  }, []);
  return (
    <div
      ref={panelRef}
      role="group"
      aria-label={t(I18nKey.CONVERSATION$TABS_LABEL)}
      tabIndex={-1}
      className="h-full outline-none"
    >
      <WorkspacePanel onBuildPlan={onBuildPlan}>
        <button
          type="button"
          data-testid="panel-back-button"
          aria-label={t(I18nKey.COMMON$BACK)}
          onClick={(event) => {
            noteClick(event);
            onNavigateBack();
          }}
          className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
        >
          <ChevronLeft className="size-5 rtl:-scale-x-100" aria-hidden />
        </button>
      </WorkspacePanel>
    </div>
  );
}
