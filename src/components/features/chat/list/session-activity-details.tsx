/*
 * Lists what a session start went through, one line for each distinct label that session-labels.ts
 * gives for its steps. Nested, the list sits behind a disclosure button whose state is kept on the
 * session in the store, not in the component; otherwise the bare list is returned.
 */
import { useTranslation } from "react-i18next";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type SessionActivityEntry,
  useSessionActivityStore,
} from "#/stores/session-activity-store.ts";
import { DisclosureButton } from "./disclosure-button.tsx";
import { getSessionLabel, getSessionLiveLabel, getSessionStepLabels } from "./session-labels.ts";
import { useSessionActivity } from "./use-session-activity.ts";

/** The steps of a start. `nested` folds them away, where the agent's steps stand beside them. */
export function SessionActivityDetails({
  session,
  nested = true,
}: {
  session: SessionActivityEntry;
  nested?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const { key } = useSessionActivity(conversationId);
  // Steps without labels add nothing, and those that share a label give one line:
  // STARTING_CONVERSATION and READY both end as the agent connection. This also keeps the list
  // keys unique.
  const details = new Set(
    session.steps.flatMap((status) => getSessionStepLabels(session, status)?.detail ?? []),
  );
  // Before any step with a label has come, the live label stands in, so the list is never empty.
  const labels = details.size > 0 ? [...details] : [getSessionLiveLabel(session)];
  const list = (
    <ul className="text-muted flex flex-col gap-1 text-sm">
      {labels.map((label) => (
        <li key={label}>{t(label)}</li>
      ))}
    </ul>
  );
  if (!nested) return list;

  const isOpen = session.detailsOpen === true;
  return (
    <div className="flex flex-col gap-1">
      <DisclosureButton
        title={t(getSessionLabel(session))}
        isOpen={isOpen}
        onClick={() => useSessionActivityStore.getState().setDetailsOpen(key, session.id, !isOpen)}
      />
      {isOpen && list}
    </div>
  );
}
