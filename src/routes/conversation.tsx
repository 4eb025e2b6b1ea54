import { ChatInterface } from "#/components/features/chat/chat-interface.tsx";
import { ConversationLaunchView } from "#/components/features/chat/later-parts.ts";
import { recoverStartTaskAttachments } from "#/components/features/chat/recover-start-task-attachments.ts";
import { ConversationLayout } from "#/components/features/conversation/conversation-layout.tsx";
import { ConversationRoute } from "#/components/features/conversation/route/conversation-route.tsx";
import { WorkspacePanel } from "#/components/features/workspace-panel/frame/later-parts.ts";

const chat = (
  <ConversationLayout panel={<WorkspacePanel />}>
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
      panel={() => chat}
      recoverAttachments={recoverStartTaskAttachments}
    />
  );
}
