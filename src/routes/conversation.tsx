/*
 * Assembles the conversation page from parts that it hands to ConversationRoute: the chat, the
 * launch view and a function that makes the panel. Panel serves twice: inside the chat's layout
 * without a way back, and through that function with one. Loading the address is left to
 * clientLoader.
 */
import { ConversationSetup } from "#/components/features/automation-setup/conversation/later-setup.ts";
import { ChatInterface } from "#/components/features/chat/chat-interface.tsx";
import {
  ConversationLaunchView,
  TranscriptExportModal,
} from "#/components/features/chat/later-parts.ts";
import { useHandleBuildPlanClick } from "#/components/features/chat/messages/use-handle-build-plan-click.ts";
import { recoverStartTaskAttachments } from "#/components/features/chat/recover-start-task-attachments.ts";
import { ConversationLayout } from "#/components/features/conversation/conversation-layout.tsx";
import { ConversationRoute } from "#/components/features/conversation/route/conversation-route.tsx";
import { loadConversationAddress } from "#/components/features/conversation/route/load-conversation-address.ts";
import { ConversationOverviewColumn } from "#/components/features/overview/conversation-overview-column.tsx";
import { ConversationOverviewDrawerProvider } from "#/components/features/overview/drawer/conversation-overview-drawer-provider.tsx";
import { ConversationOverviewPanel } from "#/components/features/overview/later-parts.ts";
import {
  MobilePanelView,
  WorkspacePanel,
} from "#/components/features/workspace-panel/frame/later-parts.ts";

/** In a narrow window it stands in the chat's place, and leads back to it. */
function Panel({ showChat }: { showChat?: () => void }) {
  // Called ahead of the choice below, so that both forms of the panel start a build in the same
  // way.
  const { handleBuildPlanClick } = useHandleBuildPlanClick();
  const onBuildPlan = () => void handleBuildPlanClick();
  return showChat ? (
    <MobilePanelView onNavigateBack={showChat} onBuildPlan={onBuildPlan} />
  ) : (
    <WorkspacePanel onBuildPlan={onBuildPlan} />
  );
}

/**
 * Made once, outside of the component: each render of the page passes the same element, and React
 * can skip what hasn't changed. Nothing in it can therefore depend on the page's props or state.
 */
const chat = (
  <ConversationOverviewDrawerProvider>
    <ConversationLayout
      panel={<Panel />}
      overview={<ConversationOverviewPanel />}
      transcriptExport={TranscriptExportModal}
      setup={ConversationSetup}
    >
      <ConversationOverviewColumn>
        <ChatInterface />
      </ConversationOverviewColumn>
    </ConversationLayout>
  </ConversationOverviewDrawerProvider>
);
/**
 * The same layout, with none of its optional parts.
 */
const launchView = (
  <ConversationLayout>
    <ConversationLaunchView />
  </ConversationLayout>
);

/**
 * React Router finds the loader by this export name.
 */
export const clientLoader = loadConversationAddress;

export default function ConversationPage() {
  return (
    <ConversationRoute
      launchView={launchView}
      chat={chat}
      panel={(showChat) => <Panel showChat={showChat} />}
      recoverAttachments={recoverStartTaskAttachments}
    />
  );
}
