/*
 * Shows the start of a plan as Markdown, with ways to open the whole of it in the planner tab and
 * a button to have it built. `PlanPreview` draws from its props, while `PlanPreviewRow` works out
 * from the states of both agents whether the text is still being written and whether building is
 * possible now.
 */
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { usePlanningAgentState } from "#/hooks/use-planning-agent-state.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentState } from "#/types/agent-state.ts";
import { isMacPlatform } from "#/utils/browser/device.ts";
import { useOptionalScrollContext } from "../shared/chat-scroll-context.tsx";
import { ChecklistTitle } from "../steps/checklist-title.tsx";
import {
  createMarkdownComponents,
  DEFAULT_MARKDOWN_COMPONENTS,
} from "#/components/blocks/markdown/markdown-components.tsx";
import { ViewButton } from "../steps/view-button.tsx";
import { cutText } from "#/utils/conversations/tool-record.ts";
import { useHandleBuildPlanClick } from "./use-handle-build-plan-click.ts";
import "#/components/shared/text-shimmer.css";

/**
 * Serves both as the cut and as the test for the "read more" button: a plan of 300 characters gets
 * no button, one of 301 does.
 */
const PREVIEW_LENGTH = 300;

/**
 * Made once, outside the component. A set made while rendering could hand React new component
 * types each time, and the text would be mounted afresh with each piece that streams in.
 */
const STREAMING_COMPONENTS = createMarkdownComponents("shine-text");

/** The beginning of a plan, and the button that has it carried out. */
export function PlanPreview({
  planContent,
  isStreaming,
  isBuildDisabled,
}: {
  /** Markdown. */
  planContent: string | null;
  /** The plan is still being written. */
  isStreaming: boolean;
  /**
   * Blocks the build button only; the plan can still be opened.
   */
  isBuildDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { handleBuildPlanClick } = useHandleBuildPlanClick();
  // May be missing where no chat scrolls around the preview. Then a click on the build button just
  // doesn't scroll.
  const scroll = useOptionalScrollContext();
  const { navigateToTab } = useSelectConversationTab();
  // A null or empty plan shows nothing at all, not even the frame. The check comes after the
  // hooks, whose order must not change.
  if (!planContent) return null;
  const openPlan = () => navigateToTab("planner");
  return (
    <div className="border-border bg-surface overflow-hidden rounded-lg border text-sm">
      <ChecklistTitle action={<ViewButton onClick={openPlan} />}>
        {t(I18nKey.COMMON$PLAN_MD)}
      </ChecklistTitle>
      <div className="px-3 py-2">
        <MarkdownRenderer
          content={cutText(planContent, PREVIEW_LENGTH)}
          includeStandard
          components={isStreaming ? STREAMING_COMPONENTS : DEFAULT_MARKDOWN_COMPONENTS}
        />
        {planContent.length > PREVIEW_LENGTH && (
          <button type="button" onClick={openPlan} className="text-link underline">
            {t(I18nKey.COMMON$READ_MORE)}
          </button>
        )}
      </div>
      <footer className="border-border border-t px-3 py-2">
        <button
          type="button"
          disabled={isBuildDisabled}
          onClick={(event) => {
            // The promise is not awaited, so the chat scrolls down at once instead of when the
            // build request is done.
            void handleBuildPlanClick(event);
            scroll?.scrollDomToBottom();
          }}
          className="bg-primary text-on-primary cursor-pointer rounded-md px-3 py-1 font-medium disabled:cursor-not-allowed disabled:opacity-50"
        >
          {t(I18nKey.COMMON$BUILD)} <span aria-hidden>{isMacPlatform() ? "⌘↩" : "Ctrl+↩"}</span>
        </button>
      </footer>
    </div>
  );
}

/** The preview of the plan among the messages. */
export function PlanPreviewRow({
  planContent,
  isLastMessage,
  isMainAgentRunning,
}: {
  planContent: string | null;
  isLastMessage: boolean;
  isMainAgentRunning: boolean;
}) {
  const { localPlanningConversationId, curPlanningAgentState, isPlanningAgentRunning } =
    usePlanningAgentState();
  // The text shimmers only when all three conditions hold: an older preview stays still even while
  // the planning agent runs. For the build button, one running agent of the two is enough to
  // disable it.
  return (
    <PlanPreview
      planContent={planContent}
      isStreaming={
        isLastMessage &&
        localPlanningConversationId !== null &&
        curPlanningAgentState === AgentState.RUNNING
      }
      isBuildDisabled={isMainAgentRunning || isPlanningAgentRunning}
    />
  );
}
