import { ChatInterface } from "#/components/features/chat/chat-interface.tsx";
import { ConversationLaunchView } from "#/components/features/chat/later-parts.ts";
import { useHandleBuildPlanClick } from "#/components/features/chat/messages/use-handle-build-plan-click.ts";
import { recoverStartTaskAttachments } from "#/components/features/chat/recover-start-task-attachments.ts";
import { ConversationLayout } from "#/components/features/conversation/conversation-layout.tsx";
import { ConversationRoute } from "#/components/features/conversation/route/conversation-route.tsx";
import {
  MobilePanelView,
  WorkspacePanel,
} from "#/components/features/workspace-panel/frame/later-parts.ts";

/** In a narrow window it stands in the chat's place, and leads back to it. */
function Panel({ showChat }: { showChat?: () => void }) {
  const { handleBuildPlanClick } = useHandleBuildPlanClick();
  const onBuildPlan = () => void handleBuildPlanClick();
  return showChat ? (
    <MobilePanelView onNavigateBack={showChat} onBuildPlan={onBuildPlan} />
  ) : (
    <WorkspacePanel onBuildPlan={onBuildPlan} />
  );
}

const chat = (
  <ConversationLayout panel={<Panel />}>
    <ChatInterface />
  </ConversationLayout>
);
const launchView = (
  <ConversationLayout>
    <ConversationLaunchView />
  </ConversationLayout>
);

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
