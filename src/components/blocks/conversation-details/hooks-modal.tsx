/*
 * Lists the hooks of the open conversation, grouped by the event that sets them off. The request
 * waits until the agent's state is no longer one of the pending ones. The answer then becomes one
 * foldable row for an event type, with its matchers inside and the hooks of a matcher inside that.
 * Until there is something to list, a placeholder, a spinner or a note takes its place.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import type { HooksResponse } from "#/api/agent-server-adapter/hooks-response.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useToggledKeys } from "#/hooks/page/use-toggled-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LOAD_PENDING_STATES } from "#/utils/conversations/execution-status.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { DetailsDialog, DetailsLoading, DetailsNote } from "./details-dialog.tsx";
import { DetailsBlock, DetailsChip, DetailsRow, DetailsText } from "./details-row.tsx";

/**
 * Labels for the known event types. A type that is missing here still gets a row, under its raw
 * name.
 */
const EVENT_LABEL_KEYS = {
  pre_tool_use: I18nKey.HOOKS_MODAL$EVENT_PRE_TOOL_USE,
  post_tool_use: I18nKey.HOOKS_MODAL$EVENT_POST_TOOL_USE,
  user_prompt_submit: I18nKey.HOOKS_MODAL$EVENT_USER_PROMPT_SUBMIT,
  session_start: I18nKey.HOOKS_MODAL$EVENT_SESSION_START,
  session_end: I18nKey.HOOKS_MODAL$EVENT_SESSION_END,
  stop: I18nKey.HOOKS_MODAL$EVENT_STOP,
};

/**
 * Both types are taken from the response type, so they follow when that changes.
 */
type Matcher = HooksResponse["hooks"][number]["matchers"][number];
type Hook = Matcher["hooks"][number];

function HookDetails({ hook }: { hook: Hook }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The type of the hook says which field holds its text: for "command" it is `command`, even if
  // `prompt` were filled, too. Without a text the box is left out.
  const texts = { agent: hook.system_prompt, prompt: hook.prompt, command: hook.command };
  const text = texts[hook.type];
  // The timeout is compared with null, so that a timeout of 0 still gets its chip.
  return (
    <div className="flex flex-col gap-1.5">
      {text && <DetailsText>{text}</DetailsText>}
      <div className="flex flex-wrap gap-1.5">
        <DetailsChip>{t(I18nKey.HOOKS_MODAL$TYPE, { type: hook.type })}</DetailsChip>
        {hook.timeout != null && (
          <DetailsChip>{t(I18nKey.HOOKS_MODAL$TIMEOUT, { timeout: hook.timeout })}</DetailsChip>
        )}
        {hook.async && <DetailsChip>{t(I18nKey.HOOKS_MODAL$ASYNC)}</DetailsChip>}
      </div>
    </div>
  );
}

/**
 * The hooks are keyed by position, as nothing here serves as an id for them.
 */
function MatcherDetails({ matcher: { matcher, hooks } }: { matcher: Matcher }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="border-border-subtle flex flex-col gap-3 not-first:border-t not-first:pt-3">
      <div className="flex items-center gap-2">
        <span className="text-muted text-xs font-medium">{t(I18nKey.HOOKS_MODAL$MATCHER)}</span>
        <DetailsChip>{matcher}</DetailsChip>
      </div>
      <DetailsBlock title={t(I18nKey.HOOKS_MODAL$COMMANDS)}>
        {hooks.map((hook, index) => (
          <HookDetails key={index} hook={hook} />
        ))}
      </DetailsBlock>
    </div>
  );
}

function useConversationHooks() {
  const { conversationId } = useConversationId();
  const { curAgentState } = useAgentState();
  const isWaiting = LOAD_PENDING_STATES.includes(curAgentState);
  // With `skipToken` the query stays idle. Once the agent leaves the pending states, the next
  // render passes the real function and the fetch begins. The data is the bare list, already taken
  // out of the response.
  const query = useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["conversation", conversationId, "hooks"],
    queryFn: isWaiting
      ? skipToken
      : async () => (await AgentServerConversationService.getHooks(conversationId)).hooks,
  });
  return { query, isWaiting };
}

/** What runs on the events of the open conversation's agent. */
export function HooksModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { query, isWaiting } = useConversationHooks();
  const [expanded, toggle] = useToggledKeys<string>();

  function renderList() {
    // Has to come first: an idle query is not loading and has no data, so the checks below would
    // claim that there are no hooks.
    if (isWaiting) return <RuntimeWaitingPlaceholder testId="hooks-runtime-waiting" />;
    if (query.isLoading) return <DetailsLoading />;
    // Takes in both missing data and an empty list; the error merely chooses the text. If a
    // refresh fails after an earlier success, the query keeps its data and the list stays.
    if (!query.data?.length) {
      return (
        <DetailsNote>
          {t(query.isError ? I18nKey.HOOKS_MODAL$FETCH_ERROR : I18nKey.CONVERSATION$NO_HOOKS)}
        </DetailsNote>
      );
    }
    return (
      <ul className="min-h-0 overflow-y-auto">
        {query.data.map(({ event_type, matchers }) => {
          // The event type serves as React key and as the key of the open rows, so it has to be
          // unique in the list.
          const labelKey = getOwn(EVENT_LABEL_KEYS, event_type);
          // Counts hooks, not matchers: two matchers with 2 and 1 hooks give 3.
          const count = matchers.reduce((sum, { hooks }) => sum + hooks.length, 0);
          return (
            <DetailsRow
              key={event_type}
              title={labelKey ? t(labelKey) : event_type}
              badge={t(I18nKey.HOOKS_MODAL$HOOK_COUNT, { count })}
              isExpanded={expanded.has(event_type)}
              onToggle={() => toggle(event_type)}
            >
              {matchers.map((matcher, index) => (
                <MatcherDetails key={index} matcher={matcher} />
              ))}
            </DetailsRow>
          );
        })}
      </ul>
    );
  }
  return (
    <DetailsDialog
      testId="hooks-modal"
      title={t(I18nKey.HOOKS_MODAL$TITLE)}
      description={t(I18nKey.HOOKS_MODAL$WARNING)}
      query={query}
      onClose={onClose}
    >
      {renderList()}
    </DetailsDialog>
  );
}
