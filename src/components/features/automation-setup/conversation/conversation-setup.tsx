/*
 * Puts the setup form beside the chat on a wide screen, and in its place on a narrow one. The tags
 * on the conversation's record say which automation or draft to open, and the id of the opened
 * form leads to the name in the header. Whether the agent is shown is the parent's state: the
 * switches, the window event and new pending messages only ask for a change through
 * onAgentShownChange. A question from the form is queued, sent over the conversation's socket and
 * followed by a call that brings the agent into view.
 */
import { FileText, MessageSquare, PanelLeft } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { SidebarMobileMenuToggle } from "#/components/blocks/navigation/sidebar-mobile-menu-toggle.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { ResizeSeparator } from "#/components/shared/resize-separator.tsx";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useResizablePanels } from "#/hooks/page/use-resizable-panels.ts";
import { sendMessageWithAttachments } from "#/hooks/sending/send-message-with-attachments.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  getAutomationDraftIdTag,
  getAutomationEditIdTag,
} from "#/utils/automations/automation-setup-tags.ts";
import {
  AUTOMATION_SETUP_SHOW_AGENT_EVENT,
  showAutomationSetupAgent,
} from "#/utils/automations/show-setup-agent.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { OpenedSetup } from "../panel/opened-setup.tsx";
import { useOpenedForm } from "../panel/use-opened-form.ts";
import { useFormName } from "../form/use-form-name.ts";

export type ConversationSetupProps = {
  /** The row that holds the chat, too. */
  containerRef: RefObject<HTMLElement | null>;
  /** Otherwise the form has the page, with the composer below it. */
  isAgentShown: boolean;
  /**
   * Only asks for the change. Nothing moves here until the parent passes the new isAgentShown
   * back.
   */
  onAgentShownChange: (isShown: boolean) => void;
};

/** Whoever writes to the agent wants to see what it says. */
function useShowAgentWhenAsked(conversationId: string, onShow: () => void): void {
  // The parent's callback is a new arrow function at each render. The effect event calls the
  // latest one, so the effect below needn't depend on it and subscribe again every time.
  const show = useEffectEvent(onShow);
  useEffect(() => {
    const listener = () => show();
    window.addEventListener(AUTOMATION_SETUP_SHOW_AGENT_EVENT, listener);
    // The store reports every change, so the lengths are compared: from two messages to three
    // counts as new, while a changed status or a removed message leaves the view as it is.
    const unsubscribe = usePendingMessageStore.subscribe((state, previous) => {
      const isNew = state.pendingMessages.length > previous.pendingMessages.length;
      // The new message is expected at the end of the list. One that belongs to another
      // conversation doesn't open the agent here.
      if (isNew && state.pendingMessages.at(-1)?.conversationId === conversationId) show();
    });
    // Both must go when the conversation changes, or the old subscription would still react to
    // messages of the former one.
    return () => {
      window.removeEventListener(AUTOMATION_SETUP_SHOW_AGENT_EVENT, listener);
      unsubscribe();
    };
  }, [conversationId]);
}

function ViewSwitch({
  isAgentShown,
  onAgentShownChange,
}: Omit<ConversationSetupProps, "containerRef">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // One button is pressed at a time, because isAgent is compared with isAgentShown. Pressing the
  // active one just reports the same value again.
  const views = [
    { isAgent: false, Icon: FileText, label: t(I18nKey.AUTOMATION_SETUP$VIEW_FORM) },
    { isAgent: true, Icon: MessageSquare, label: t(I18nKey.AUTOMATION_SETUP$VIEW_CONVERSATION) },
  ];
  return (
    <div
      role="group"
      aria-label={views.map(({ label }) => label).join(" / ")}
      className="bg-surface-raised flex rounded-lg p-0.5"
    >
      {views.map(({ isAgent, Icon, label }) => (
        <StyledTooltip key={label} content={label} placement="bottom">
          <button
            type="button"
            aria-label={label}
            aria-pressed={isAgent === isAgentShown}
            onClick={() => onAgentShownChange(isAgent)}
            className="text-muted aria-pressed:bg-interactive-hover aria-pressed:text-contrast flex size-9 cursor-pointer items-center justify-center rounded-md"
          >
            <Icon className="size-4" aria-hidden />
          </button>
        </StyledTooltip>
      ))}
    </div>
  );
}

/** The form for the automation that an agent helps to set up, in the place of the conversation's panel. */
export function ConversationSetup({
  containerRef,
  isAgentShown,
  onAgentShownChange,
}: ConversationSetupProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const { data: record } = useConversationRecord();
  const socket = useConversationWebSocket();
  const isNarrow = useBreakpoint();
  // Kept in state and not in a ref, because the element exists only after the header has been
  // mounted. Setting it renders again, and only then does the form receive it.
  const [toolbar, setToolbar] = useState<HTMLElement | null>(null);
  const panels = useResizablePanels({ containerRef });
  const opened = useOpenedForm(conversationId, {
    automationId: getAutomationEditIdTag(record?.tags),
    draftId: getAutomationDraftIdTag(record?.tags),
  });
  // Empty while the form has neither a name nor a prompt. The header then falls back to the
  // record's title, and after that to the general one.
  const name = useFormName(opened.formId);
  useShowAgentWhenAsked(conversationId, () => onAgentShownChange(true));

  // The message is queued first, since its id is what the sending works with. The sending isn't
  // awaited, so the agent comes into view at once. Without a socket context, the send function
  // passed on is undefined.
  function ask(text: string): void {
    const id = usePendingMessageStore
      .getState()
      .enqueuePendingMessage({ conversationId, text, status: "waiting" });
    void sendMessageWithAttachments(id, socket?.sendMessage);
    showAutomationSetupAgent();
  }

  // True only with the agent shown on a wide screen. Then the separator appears and the form takes
  // its share of the row, so a rightWidth of 40 becomes a width of 40%. Otherwise the form grows
  // to fill the space, or is hidden behind the chat on a narrow screen.
  const isBeside = isAgentShown && !isNarrow;
  const toggleLabel = t(
    isAgentShown ? I18nKey.AUTOMATION_SETUP$HIDE_AGENT : I18nKey.AUTOMATION_SETUP$SHOW_AGENT,
  );
  // Rendered in one place at a time: within the header's row on a wide screen, and in a row below
  // it on a narrow one. When it moves, React clears the ref and sets it to the new element, so
  // toolbar follows.
  const slot = (
    <div key="toolbar" ref={setToolbar} hidden={isNarrow && isAgentShown} className="min-w-0" />
  );
  // With the agent hidden, the negative orders put the header first and the form second, ahead of
  // siblings in the parent's container that have no order. On a narrow screen with the agent
  // shown, the form is only hidden by a class and stays mounted, so its local state survives the
  // switch.
  return (
    <>
      <header
        className={cn(
          "border-border-subtle bg-base border-b",
          isAgentShown ? "absolute inset-x-0 top-0" : "-order-2",
        )}
      >
        <div className="flex h-12 items-center gap-3 px-2 md:px-4">
          <SidebarMobileMenuToggle />
          <h1 className="text-contrast min-w-0 flex-1 truncate text-sm font-medium">
            {name || record?.title || t(I18nKey.AUTOMATION_SETUP$TITLE)}
          </h1>
          {isNarrow ? (
            <ViewSwitch isAgentShown={isAgentShown} onAgentShownChange={onAgentShownChange} />
          ) : (
            <>
              {slot}
              <StyledTooltip content={toggleLabel} placement="bottom">
                <button
                  type="button"
                  aria-label={toggleLabel}
                  aria-pressed={isAgentShown}
                  onClick={() => onAgentShownChange(!isAgentShown)}
                  className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
                >
                  <PanelLeft className="size-4 rtl:-scale-x-100" aria-hidden />
                </button>
              </StyledTooltip>
            </>
          )}
        </div>
        {isNarrow && !isAgentShown && <div className="px-4 pb-2">{slot}</div>}
      </header>
      {isBeside && (
        <ResizeSeparator
          testId="setup-resize-handle"
          label={t(I18nKey.AUTOMATION_SETUP$TITLE)}
          edge={i18n.dir(i18n.language) === "rtl" ? "right" : "left"}
          width={panels.leftWidth}
          minWidth={panels.minLeftWidth}
          maxWidth={panels.maxLeftWidth}
          keyStep={2}
          isDragging={panels.isDragging}
          onMouseDown={panels.handleMouseDown}
          onResize={panels.resize}
        />
      )}
      <div
        data-testid="conversation-setup"
        style={isBeside ? { width: `${panels.rightWidth}%` } : undefined}
        className={cn(
          "min-h-0 [scrollbar-gutter:stable] overflow-y-auto",
          isBeside ? "border-border-subtle shrink-0 border-s" : "low:flex-none -order-1 flex-1",
          isNarrow && isAgentShown && "hidden",
        )}
      >
        <OpenedSetup opened={opened} toolbar={toolbar} onAskAgent={ask} />
      </div>
    </>
  );
}
