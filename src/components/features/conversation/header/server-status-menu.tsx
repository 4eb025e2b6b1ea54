/*
 * Shows the server's state in words with its coloured dot and, when the conversation can be
 * stopped or started, one entry for that. Both the entry's wording and its action follow from the
 * record's execution and sandbox status. The caller decides when the menu is on screen; here it
 * can only ask to be closed.
 */
import { CircleStop, Play } from "lucide-react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { ContextMenu } from "#/components/shared/menu/context-menu.tsx";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useStopConversation } from "#/hooks/conversations/use-stop-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isConversationLive, isExecutionPaused } from "#/utils/conversations/execution-status.ts";
import { StatusDot } from "./status-dot.tsx";
import { useServerStatus } from "./use-server-status.ts";
import { useStartConversation } from "./use-start-conversation.ts";

/** How the conversation's server is, in words, and the way to stop or start it. */
export function ServerStatusMenu({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { rowColor, text } = useServerStatus();
  const { data: record } = useConversationRecord();
  // Affects wording alone: the same stop and start calls are made whether the entry speaks of a
  // sandbox or of a runtime.
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const { mutate: stop } = useStopConversation();
  const { mutate: start } = useStartConversation();

  // Needs both statuses, as the execution status alone does not settle whether the conversation is
  // live. Before the record has come, both are undefined, and the entry is withheld by the check
  // on `record` below.
  const isLive = isConversationLive(record?.execution_status, record?.sandbox_status);
  // Excludes `isLive`, so stopping and starting are never offered together. A conversation that is
  // neither live nor paused gets no entry, and the separator is left out with it.
  const canStart = !isLive && isExecutionPaused(record?.execution_status);
  const stopLabel = hasSandbox ? I18nKey.COMMON$STOP_SANDBOX : I18nKey.COMMON$STOP_RUNTIME;
  const startLabel = hasSandbox ? I18nKey.COMMON$START_SANDBOX : I18nKey.COMMON$START_RUNTIME;
  // The text has the status role, so that a screen reader can announce a change while the menu is
  // open.
  return (
    // Reaches up to the button, so that the pointer finds a way to it.
    <div className="absolute start-0 top-full z-50 pt-1">
      <ContextMenu theme="popover" testId="server-status-menu" className="min-w-44">
        <div className="flex max-w-80 items-center gap-2 px-2 py-1.5 text-sm">
          <StatusDot color={rowColor} />
          <span role="status" className="wrap-anywhere">
            {text}
          </span>
        </div>
        {record && (isLive || canStart) && (
          <>
            <Separator inset="menu" />
            <ContextMenuListItem
              onClick={() => {
                // The menu is closed before the request is sent, so it does not stay to show the
                // outcome. Which of the two calls is made depends on the status at the last
                // render, the same one that chose the icon and the label.
                onClose();
                (isLive ? stop : start)({ conversationId: record.id });
              }}
            >
              <IconMenuLabel
                icon={isLive ? <CircleStop className="size-4" /> : <Play className="size-4" />}
                text={t(isLive ? stopLabel : startLabel)}
              />
            </ContextMenuListItem>
          </>
        )}
      </ContextMenu>
    </div>
  );
}
