import { ChatContent, ConversationLaunchView } from "#/components/features/chat/later-parts.ts";
import { HomeScreen } from "#/components/features/home/home-screen.tsx";

async function loadConversationPage() {
  const [{ default: ConversationPage }] = await Promise.all([
    import("./conversation.tsx"),
    ConversationLaunchView.load(),
    ChatContent.load(),
    // The first message is sent with it.
    import("#/hooks/launch/launch-conversation.ts"),
  ]);
  return <ConversationPage />;
}

export default function HomePage() {
  return <HomeScreen loadConversationPage={loadConversationPage} />;
}
