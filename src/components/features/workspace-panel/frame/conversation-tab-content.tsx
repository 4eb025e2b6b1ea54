/*
 * Resolves which tab's screen to show and hands it, as a lazily loaded component, to the boundary
 * that covers it while it loads. The tab chosen in the conversation store is first checked against
 * the active project, and the result picks the screen, the panel's label and the boundary's key,
 * so the three agree.
 */
import { useTranslation } from "react-i18next";
import { useActiveProject } from "#/hooks/projects/use-active-project.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useHasResumeFailed } from "#/hooks/use-has-resume-failed.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { ConversationTabLoadingBoundary } from "./conversation-tab-loading-boundary.tsx";
import { CONVERSATION_TAB_SCREENS } from "./conversation-tab-screens.ts";
import { CONVERSATION_TAB_LABEL_KEYS, TAB_PANEL_ID } from "./panel-tabs.ts";

/** The screen of the selected tab. */
export function ConversationTabContent() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const isAgentLoading = useConversationStore((store) => store.shouldShownAgentLoading);
  const isRuntimeReady = useIsRuntimeReady();
  const hasResumeFailed = useHasResumeFailed();
  // While the page connects again, the screens show what they know.
  const showAgentLoading = !isRuntimeReady && isAgentLoading && !hasResumeFailed;
  const selectedTab = useConversationStore((store) => store.selectedTab);
  const hasProject = useActiveProject() !== null;
  // The stored choice is overridden here, not rewritten. With "project" selected and no active
  // project the files screen shows, and the project screen returns as soon as there is a project
  // again.
  const tab = selectedTab === "project" && !hasProject ? "files" : selectedTab;
  // A terminal shows what one conversation has printed. The others follow the conversation themselves.
  const tabKey = tab === "terminal" ? `terminal-${conversationId}` : tab;
  // The components are made once at module level, so a new render finds the same one and does not
  // remount the screen.
  const Screen = CONVERSATION_TAB_SCREENS[tab];
  return (
    <ConversationTabLoadingBoundary showAgentLoading={showAgentLoading} tabKey={tabKey}>
      <div
        id={TAB_PANEL_ID}
        role="tabpanel"
        aria-label={t(CONVERSATION_TAB_LABEL_KEYS[tab])}
        className="h-full"
      >
        <Screen />
      </div>
    </ConversationTabLoadingBoundary>
  );
}
