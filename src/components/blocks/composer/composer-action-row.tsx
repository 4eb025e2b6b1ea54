/*
 * Lays out the row under the text: the plus menu, the choices, the agent's status, the context
 * meter, dictation and the send button. ComposerActionRow builds the send button and picks the
 * layout: in a minimal composer that button stands alone, otherwise FullActionRow puts it at its
 * end. The status and the meter need a conversation, and ConversationStatus ties stopping and
 * resuming to its id.
 */
import { useIsMutating } from "@tanstack/react-query";
import { type ReactNode, use } from "react";
import { AgentStatusRow } from "#/components/blocks/agent-status/agent-status-row.tsx";
import { ContextWindowMeter } from "#/components/blocks/context-window/later-meter.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import {
  useInterruptConversation,
  useResumeConversation,
} from "#/hooks/conversations/use-run-conversation.ts";
import { STOP_CONVERSATION_MUTATION_KEY } from "#/hooks/query-keys.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ChatSendButton } from "./chat-send-button.tsx";
import { DictationButton } from "./dictation/dictation-button.tsx";
import { MinimalComposerContext } from "./minimal-composer-context.tsx";
import { useOffersAgentProfiles } from "./overflow/use-offers-agent-profiles.ts";
import { ChatPlusMenu } from "./plus-menu/chat-plus-menu.tsx";

/**
 * Imported dynamically, so the code of the choices is not loaded as a part of this module.
 */
const ComposerChoices = createLaterComponent(
  async () => (await import("./overflow/composer-choices.tsx")).ComposerChoices,
);

function ConversationStatus({
  conversationId,
  disabled,
}: {
  conversationId: string;
  disabled: boolean;
}) {
  // The status has no key, so these mutations live on when conversationId changes. If the user
  // stops A and goes to B, isPending is still true but its variables name A, and B is not shown as
  // pausing.
  const interrupt = useInterruptConversation();
  const resume = useResumeConversation();
  // The user may have gone to another conversation since.
  const isInterrupting =
    interrupt.isPending && interrupt.variables.conversationId === conversationId;
  // From elsewhere on the page.
  const stops = useIsMutating({
    mutationKey: STOP_CONVERSATION_MUTATION_KEY,
    // The key is shared by the stops of all conversations, so only those that name this one are
    // counted. The variables have no known type here, hence the check that they are a record
    // before the id is read.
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

/** Kept free for the agent's status, with its gap: its words only get what the choices leave. */
const STATUS_PX = 44;

type ComposerActionRowProps = {
  disabled: boolean;
  canSubmit: boolean;
  onAddFileClick: () => void;
  showButton: boolean;
  buttonClassName?: string;
  handleSubmit: () => void;
  /** Without it nothing can be dictated. */
  onDictationTranscript?: (text: string) => void;
  /**
   * Apart from disabled, because the composer still lets the user write, and so dictate, while
   * nothing can be sent.
   */
  isDictationDisabled?: boolean;
};

function FullActionRow({
  disabled,
  onAddFileClick,
  onDictationTranscript,
  isDictationDisabled,
  children,
}: Pick<
  ComposerActionRowProps,
  "disabled" | "onAddFileClick" | "onDictationTranscript" | "isDictationDisabled"
> & { children: ReactNode }) {
  // Without an id the status and the meter are left out, and the choices are asked to leave 0
  // pixels free instead of 44. As a part of the keys below, a change of id mounts the plus menu
  // and the dictation button anew, which drops their state.
  const { conversationId } = useOptionalConversationId();
  // The plus menu shows its switch only for a strict true, while the choices get the value as it
  // is.
  const offersAgentProfiles = useOffersAgentProfiles();
  return (
    <div className="flex items-center gap-3">
      {/* What is open or being said belongs to the conversation in which it has begun. */}
      <ChatPlusMenu
        key={`menu ${conversationId}`}
        handleFileIconClick={onAddFileClick}
        disabled={disabled}
        showAgentProfileSwitch={offersAgentProfiles === true}
      />
      <div className="flex min-w-0 flex-1 items-center gap-3">
        <ComposerChoices
          disabled={disabled}
          offersAgentProfiles={offersAgentProfiles}
          spaceBesides={conversationId ? STATUS_PX : 0}
        />
        {conversationId && (
          <div className="@container flex h-8 min-w-8 flex-1 items-center justify-end">
            <ConversationStatus conversationId={conversationId} disabled={disabled} />
          </div>
        )}
      </div>
      {conversationId && (
        <div className="size-8 shrink-0">
          <ContextWindowMeter />
        </div>
      )}
      {onDictationTranscript && (
        <DictationButton
          key={`dictation ${conversationId}`}
          onTranscript={onDictationTranscript}
          disabled={isDictationDisabled}
        />
      )}
      {children}
    </div>
  );
}

/** Under the text: what can be added to it, what the agent does, and the way out. */
export function ComposerActionRow({
  canSubmit,
  showButton,
  buttonClassName,
  handleSubmit,
  ...props
}: ComposerActionRowProps) {
  const { minimal } = use(MinimalComposerContext);
  // Two things must hold before it can be clicked: sending is not disabled, and there is something
  // to send. With showButton off this is false, which React draws as nothing.
  const sendButton = showButton && (
    <ChatSendButton
      buttonClassName={buttonClassName}
      handleSubmit={handleSubmit}
      disabled={props.disabled || !canSubmit}
    />
  );
  // Returning here also spares the hooks of FullActionRow, which run only when it is rendered.
  if (minimal) return <div className="flex justify-end">{sendButton}</div>;
  return <FullActionRow {...props}>{sendButton}</FullActionRow>;
}
