/*
 * Picks what the tab shows from the events in the store and the agent's state. Shell commands and
 * their output are filtered out of the whole event list and handed to TerminalView as soon as
 * there is at least one. Without any, the agent's state decides between a waiting placeholder and
 * a message that there is no output.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgTerminal } from "#/icons/terminal.tsx";
import { useEventStore } from "#/stores/event-store.ts";
import { LOAD_PENDING_OR_FAILED_STATES } from "#/utils/conversations/execution-status.ts";
import { createGrowingFilter } from "#/utils/data/growing-list.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { isTerminalEvent } from "./terminal-texts.ts";
import { TerminalView } from "./terminal-view.tsx";

/** The commands that the agent has run, and what they have printed. */
export function TerminalTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { curAgentState } = useAgentState();
  const events = useEventStore((store) => store.events);
  // The initialiser runs once per mounted tab, so each render uses the same filter. One made in
  // the render body would differ every time, and the memo below, which depends on it, would never
  // hit.
  const [filterEvents] = useState(() => createGrowingFilter(isTerminalEvent));
  const terminalEvents = useMemo(() => filterEvents(events.toArray()), [filterEvents, events]);

  // Whatever has become of the agent: after an error, its output is what the user needs.
  if (terminalEvents.length > 0) return <TerminalView events={terminalEvents} />;
  if (LOAD_PENDING_OR_FAILED_STATES.includes(curAgentState)) {
    return <RuntimeWaitingPlaceholder className="pt-16" />;
  }
  return (
    <ConversationTabEmptyState icon={<SvgTerminal />}>
      {t(I18nKey.TERMINAL$NO_OUTPUT)}
    </ConversationTabEmptyState>
  );
}
