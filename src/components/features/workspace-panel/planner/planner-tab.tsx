/*
 * Shows the conversation's plan as Markdown, or an empty state with a button that starts planning.
 * The text lives in the conversation store, where the build bar reads it too. This tab fills it by
 * reading the plan from the conversation, once when there is none and again after each event that
 * may have changed it. A result is stored only if nothing else has changed the plan in the
 * meantime.
 */
import { ListTodo } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useReadConversationFile } from "#/hooks/conversation-effects/use-read-conversation-file.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { usePlanMode } from "#/hooks/use-plan-mode.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isBashObservationEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { isPlanFilePath } from "#/utils/conversations/plan-file.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { createNewestFinder } from "#/utils/data/newest-finder.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";

/** The agent may have changed the plan with its editor or by a command. */
function isPlanChange(event: ConversationEvent): event is ConversationEvent {
  if (!isObservationEvent(event)) return false;
  const { command, path } = event.observation;
  // A command counts as soon as it names the file, even if it only reads it: "cat docs/PLAN.md"
  // matches, "myplan.md" does not, for want of a word boundary. A needless match costs one more
  // read. For the editor the command is known, so a mere view is left out.
  return isBashObservationEvent(event)
    ? /\bplan\.md\b/i.test(readText(command))
    : command !== "view" && isPlanFilePath(readText(path));
}

const findPlanChange = createNewestFinder(isPlanChange);

/** The plan in the workspace; null while there is none. */
function usePlan(): string | null {
  const { data: record } = useConversationRecord();
  const plannerId = useConversationStore((store) => store.localPlanningConversationId);
  const plan = useConversationStore((store) => store.planContent);
  const { mutate: readFile } = useReadConversationFile();
  // The planning conversation goes before the open one. Until one of the two ids is known, nothing
  // is read.
  const conversationId = plannerId ?? record?.id;
  const isMissing = plan === null;
  const change = useEventStore((store) => findPlanChange(store.events));
  const readAfter = useRef<ConversationEvent>(undefined);
  useEffect(() => {
    // With a plan at hand, a read is due only for a change that has not been read yet. While the
    // plan is missing, that check is passed over.
    if (!conversationId || (!isMissing && change === readAfter.current)) return;
    // Noted before the result arrives. Storing the text turns isMissing to false and runs the
    // effect again, which then finds this change already dealt with and stops.
    readAfter.current = change;
    // Taken from the store at the start of the read, for comparison at its end. If it was null and
    // the planning agent has stored a text since, the two differ and the older file text is
    // dropped.
    const { planContent: before } = useConversationStore.getState();
    let isCurrent = true;
    readFile(
      { conversationId },
      {
        onSuccess(text) {
          const { planContent, setPlanContent } = useConversationStore.getState();
          // The planning agent may have written a newer one since.
          if (isCurrent && planContent === before) setPlanContent(text);
        },
      },
    );
    // A newer run or an unmount makes the pending read stale, so a slow answer cannot overwrite a
    // later one.
    return () => {
      isCurrent = false;
    };
  }, [conversationId, isMissing, change, readFile]);
  return plan;
}

function NoPlan() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // In plan mode the button is disabled, as it also is while a conversation is being created or a
  // planner exists.
  const isPlanning = useConversationStore((store) => store.conversationMode === "plan");
  const { handlePlanClick, hasPlanner, isCreatingConversation } = usePlanMode();
  return (
    <ConversationTabEmptyState
      icon={<ListTodo />}
      action={
        <BrandButton
          type="button"
          variant="secondary"
          isDisabled={isPlanning || isCreatingConversation || hasPlanner}
          onClick={handlePlanClick}
          className="min-w-40"
        >
          {t(I18nKey.COMMON$CREATE_A_PLAN)}
        </BrandButton>
      }
    >
      {t(I18nKey.PLANNER$EMPTY_MESSAGE)}
    </ConversationTabEmptyState>
  );
}

/** The plan that the agent has written, or the way to one. */
export function PlannerTab() {
  const plan = usePlan();
  // Only null leads to the empty state. An empty plan is still rendered as a plan, though the
  // build bar keeps its button disabled for it.
  if (plan === null) return <NoPlan />;
  return (
    // Reversed, it stays at its end while the plan grows, unless the reader has scrolled up.
    <div className="custom-scrollbar flex h-full flex-col-reverse overflow-y-auto p-4 text-sm">
      <div className="mb-auto">
        <MarkdownRenderer content={plan} includeStandard components={DEFAULT_MARKDOWN_COMPONENTS} />
      </div>
    </div>
  );
}
