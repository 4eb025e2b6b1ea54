/*
 * Starts the build of a plan when Command or Control with Enter is pressed anywhere in the
 * document. The listener is present only in plan mode with a plan that isn't empty, and while the
 * agent's state is not one of BUSY. A focused field that holds text keeps the keys for itself.
 */
import { useEffect, useEffectEvent } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { useHandleBuildPlanClick } from "./messages/use-handle-build-plan-click.ts";

const BUSY: ReadonlySet<AgentState> = new Set([
  AgentState.RUNNING,
  AgentState.LOADING,
  AgentState.AWAITING_USER_CONFIRMATION,
]);

/** There the keys send what was typed. */
export function hasTypedText(element: Element | null): boolean {
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
    return element.value.trim() !== "";
  }
  const editable = element?.closest("[contenteditable=true]");
  return Boolean(editable?.textContent?.trim());
}

/** Command or Control with Enter lets the agent carry the plan out. */
export function usePlanBuildShortcut(agentState: AgentState, onBuild: () => void): void {
  const canBuild = useConversationStore(
    ({ conversationMode, planContent }) => conversationMode === "plan" && Boolean(planContent),
  );
  const { handleBuildPlanClick } = useHandleBuildPlanClick();
  const build = useEffectEvent((event: KeyboardEvent) => {
    const isShortcut = event.key === "Enter" && (event.metaKey || event.ctrlKey);
    // Blank space doesn't count as typed, so a field with only spaces still lets the build start.
    if (!isShortcut || hasTypedText(document.activeElement)) return;
    void handleBuildPlanClick(event);
    onBuild();
  });
  const isActive = canBuild && !BUSY.has(agentState);
  useEffect(() => {
    if (!isActive) return;
    // Capturing lets this run before the handlers of the elements below. The removal needs the
    // same flag, or the listener would stay.
    document.addEventListener("keydown", build, true);
    return () => document.removeEventListener("keydown", build, true);
  }, [isActive]);
}
