/*
 * Links a task to the conversation behind it. Both components turn the task id into a conversation
 * id or null, look the conversation up through useUserConversation, and render a ConversationLink
 * once there is data. TaskId shows the bare id until then, while WaitingTask shows nothing unless
 * the conversation waits for confirmation.
 */
import { compactId } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ExecutionStatus } from "#/utils/conversations/execution-status.ts";

const LOOK_AGAIN_MS = 2000;

/** Elsewhere tasks have ids of another kind, and no conversation behind them. */
const findConversationId = (taskId: string) => (compactId(taskId).length === 32 ? taskId : null);

/**
 * The path goes through the hook so that the link carries the backend selection parameters as well
 * as the id.
 */
function ConversationLink({ id, text }: { id: string; text: string }) {
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const to = withBackendSelectionParams(`/conversations/${id}`);
  return (
    <NavigationLink to={to} className="text-link underline">
      {text}
    </NavigationLink>
  );
}

/** The id of a task, which opens its conversation as long as there is one. */
export function TaskId({ id }: { id: string }) {
  // An id of another kind is passed on as null, because the hook itself must run on every render.
  const { data: conversation } = useUserConversation(findConversationId(id));
  return conversation ? <ConversationLink id={id} text={id} /> : id;
}

/** Sends the user to a task that runs, once it waits for them. */
export function WaitingTask({ id }: { id: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: conversation } = useUserConversation(findConversationId(id), () => LOOK_AGAIN_MS);
  // No data yet counts as not waiting. As a const, this test also narrows `conversation`, which is
  // why its title can be read below without a check.
  const isWaiting = conversation?.execution_status === ExecutionStatus.WAITING_FOR_CONFIRMATION;
  // The paragraph is rendered even when it has no content, and `empty:hidden` then takes it out of
  // the layout.
  return (
    <p role="status" className="flex gap-2 text-sm empty:hidden">
      {isWaiting && (
        <>
          <span className="text-warning-soft-foreground shrink-0">
            {t(I18nKey.PROJECTS$STATE_WAITING_APPROVAL)}
          </span>
          <span dir="auto" className="truncate">
            <ConversationLink
              id={id}
              text={conversation.title || t(I18nKey.CONVERSATION$OPEN_CREATED)}
            />
          </span>
        </>
      )}
    </p>
  );
}
