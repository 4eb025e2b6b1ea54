/*
 * Shows the current agent mode on a button, opens the menu to change it, and lets Shift+Tab switch
 * between the two modes. Mode and handlers come from useAgentMode, while only the open state of
 * the menu lives here. Going to plan mode runs through handlePlanClick, going to code mode merely
 * sets the mode. Alongside, a hook watches the task that starts the planner and refreshes the
 * conversation's record once it is ready.
 */
import { useQueryClient } from "@tanstack/react-query";
import { ChevronDown, CodeXml } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useSubConversationStartTask } from "#/hooks/conversations/use-sub-conversation-start-task.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { ChecklistIcon } from "#/icons/checklist-icon.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { cn } from "#/utils/cn.ts";
import { AgentModeMenu } from "./agent-mode-menu.tsx";
import { useAgentMode } from "./use-agent-mode.ts";

/** The conversation's record names its planner only once that one exists. */
function useRefreshWhenPlannerIsReady(): void {
  const queryClient = useQueryClient();
  const { data: record } = useConversationRecord();
  const taskId = useConversationStore((store) => store.subConversationTaskId);
  const { taskStatus, subConversationId } = useSubConversationStartTask(taskId, record?.id);
  // Both are needed: a ready status without an id leaves nothing for the record to name.
  const isReady = taskStatus === "READY" && Boolean(subConversationId);
  const parentId = record?.id;
  // The task id is among the dependencies so that a second task refreshes the record too, even if
  // isReady stays true between them.
  useEffect(() => {
    if (!isReady || !parentId) return;
    const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(parentId);
    // Marks the cached details as stale, so that whoever shows them loads them again.
    void queryClient.invalidateQueries({ queryKey });
  }, [isReady, taskId, parentId, queryClient]);
}

export function AgentModeSwitch() {
  const { t } = useTranslation("velquin");
  const { conversationId } = useOptionalConversationId();
  const { mode, isEnabled, setConversationMode, handlePlanClick } = useAgentMode();
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  useRefreshWhenPlannerIsReady();

  // A menu that was open stays closed when the agent has finished.
  if (isOpen && !isEnabled) setIsOpen(false);

  // An effect event sees the mode and handlers of the latest render, so the listener below needn't
  // be attached anew whenever they change.
  const switchMode = useEffectEvent((event: KeyboardEvent) => {
    // Plain Tab keeps moving the focus as usual.
    if (event.key !== "Tab" || !event.shiftKey) return;
    if (mode === "code") {
      // The handler gets the whole event, so what becomes of the key press in this direction is up
      // to it.
      handlePlanClick(event);
      return;
    }
    // Without this the browser would also move the focus back by one element.
    event.preventDefault();
    event.stopPropagation();
    setConversationMode("code");
  });
  // While the switch is disabled there is no listener, and Shift+Tab does what the browser does
  // with it.
  useEffect(() => {
    if (!isEnabled) return;
    // Listens in the capture phase, before the focused element's own handlers, so that
    // stopPropagation can keep the key from them. The removal has to pass the same flag, or the
    // listener would stay.
    document.addEventListener("keydown", switchMode, true);
    return () => document.removeEventListener("keydown", switchMode, true);
  }, [isEnabled]);

  const isPlanning = mode === "plan";
  const ModeIcon = isPlanning ? ChecklistIcon : CodeXml;
  return (
    <div className="relative">
      <StyledTooltip
        content={t(I18nKey.CHANGE_AGENT$SWITCH_AFTER_CONVERSATION)}
        isDisabled={Boolean(conversationId)}
        placement="top"
      >
        <button
          ref={buttonRef}
          type="button"
          disabled={!isEnabled}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          onClick={(event) => {
            // Keeps the click from handlers on elements around the switch.
            event.stopPropagation();
            setIsOpen(!isOpen);
          }}
          className={cn(
            "border-border flex h-7 cursor-pointer items-center gap-1.5 rounded-full border px-2.5 text-xs disabled:cursor-not-allowed disabled:opacity-50",
            isPlanning && "bg-info-soft text-info-soft-foreground border-transparent",
          )}
        >
          <ModeIcon aria-hidden width={14} height={14} />
          {t(isPlanning ? I18nKey.COMMON$PLAN : I18nKey.COMMON$CODE)}
          <ChevronDown
            aria-hidden
            size={12}
            className={cn("transition-transform", isOpen && "rotate-180")}
          />
        </button>
      </StyledTooltip>
      {isOpen && (
        <AgentModeMenu
          activeMode={mode}
          buttonRef={buttonRef}
          onClose={() => setIsOpen(false)}
          onCodeClick={() => setConversationMode("code")}
          onPlanClick={handlePlanClick}
        />
      )}
    </div>
  );
}
