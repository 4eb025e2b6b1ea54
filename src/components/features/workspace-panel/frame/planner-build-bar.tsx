/*
 * Shows a bar with the build button above the planner tab and renders nothing while another tab is
 * active. The button calls onBuild and is disabled while either agent is at work or there is no
 * plan to carry out.
 */
import { useTranslation } from "react-i18next";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { usePlanningAgentState } from "#/hooks/use-planning-agent-state.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { isMacPlatform } from "#/utils/browser/device.ts";

/** Has the agent carry out the plan that the planner tab shows. */
export function PlannerBuildBar({ onBuild }: { onBuild: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isTabActive } = useSelectConversationTab();
  const { curAgentState } = useAgentState();
  const { isPlanningAgentRunning } = usePlanningAgentState();
  // Null and empty text both count as no plan. Selecting a boolean also spares the bar a new
  // render for each piece of text that a growing plan gains.
  const hasPlan = useConversationStore((store) => Boolean(store.planContent));
  // The mode decides only whether the key hint is shown. The button works the same without it.
  const hasShortcut = useConversationStore((store) => store.conversationMode === "plan");
  if (!isTabActive("planner")) return null;
  // The planning agent is checked separately, as its state comes from another hook.
  const isAgentBusy = curAgentState === AgentState.RUNNING || curAgentState === AgentState.LOADING;
  return (
    <div className="border-border-subtle flex shrink-0 justify-end border-b px-3 py-1.5">
      <button
        type="button"
        disabled={isAgentBusy || isPlanningAgentRunning || !hasPlan}
        onClick={onBuild}
        className="bg-primary text-on-primary cursor-pointer rounded-md px-3 py-1 text-sm font-medium disabled:cursor-not-allowed disabled:opacity-50"
      >
        {t(I18nKey.COMMON$BUILD)}
        {hasShortcut && <span aria-hidden> {isMacPlatform() ? "⌘↩" : "Ctrl+↩"}</span>}
      </button>
    </div>
  );
}
