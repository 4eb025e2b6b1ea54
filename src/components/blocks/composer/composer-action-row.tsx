import { useIsMutating } from "@tanstack/react-query";
import { Paperclip } from "lucide-react";
import { use } from "react";
import { useTranslation } from "react-i18next";
import { AgentModeSwitch } from "#/components/blocks/agent-status/agent-mode-switch.tsx";
import { AgentStatusRow } from "#/components/blocks/agent-status/agent-status-row.tsx";
import { ContextWindowMeter } from "#/components/blocks/context-window/later-meter.ts";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  useInterruptConversation,
  useResumeConversation,
} from "#/hooks/conversations/use-run-conversation.ts";
import { STOP_CONVERSATION_MUTATION_KEY } from "#/hooks/query-keys.ts";
import { useActiveAgentKind } from "#/hooks/agent-profiles/use-active-agent-kind.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ChatSendButton } from "./chat-send-button.tsx";
import { MinimalComposerContext } from "./minimal-composer-context.tsx";

function ConversationStatus({
  conversationId,
  disabled,
}: {
  conversationId: string;
  disabled: boolean;
}) {
  const interrupt = useInterruptConversation();
  const resume = useResumeConversation();
  // The user may have gone to another conversation since.
  const isInterrupting =
    interrupt.isPending && interrupt.variables.conversationId === conversationId;
  // From elsewhere on the page.
  const stops = useIsMutating({
    mutationKey: STOP_CONVERSATION_MUTATION_KEY,
    predicate: ({ state }) =>
      isRecord(state.variables) && state.variables.conversationId === conversationId,
  });
  return (
    <AgentStatusRow
      handleStop={() => interrupt.mutate({ conversationId })}
      handleResumeAgent={() => resume.mutate({ conversationId })}
      disabled={disabled}
      isPausing={isInterrupting || stops > 0}
    />
  );
}

/** Under the text: what can be added to it, what the agent does, and the way out. */
export function ComposerActionRow({
  disabled,
  canSubmit,
  onAddFileClick,
  showButton,
  buttonClassName,
  handleSubmit,
}: {
  disabled: boolean;
  canSubmit: boolean;
  onAddFileClick: () => void;
  showButton: boolean;
  buttonClassName?: string;
  handleSubmit: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { minimal } = use(MinimalComposerContext);
  const { conversationId } = useOptionalConversationId();
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const isAcp = useActiveAgentKind() === "acp";
  const addFiles = t(I18nKey.CHAT_INTERFACE$ADD_FILES_AND_IMAGES);
  return (
    <div className="@container flex items-center gap-3">
      {!minimal && (
        <>
          <StyledTooltip content={addFiles} placement="top">
            <button
              type="button"
              aria-label={addFiles}
              disabled={disabled}
              onClick={onAddFileClick}
              className="text-muted hover:bg-interactive-hover hover:text-foreground flex size-8 cursor-pointer items-center justify-center rounded-full disabled:cursor-not-allowed disabled:opacity-50"
            >
              <Paperclip aria-hidden size={18} />
            </button>
          </StyledTooltip>
          {isCloud && !isAcp && <AgentModeSwitch />}
        </>
      )}
      <div className="ml-auto flex min-w-0 items-center gap-3">
        {!minimal && conversationId && (
          <>
            <ConversationStatus conversationId={conversationId} disabled={disabled} />
            <ContextWindowMeter />
          </>
        )}
        {showButton && (
          <ChatSendButton
            buttonClassName={buttonClassName}
            handleSubmit={handleSubmit}
            disabled={disabled || !canSubmit}
          />
        )}
      </div>
    </div>
  );
}
