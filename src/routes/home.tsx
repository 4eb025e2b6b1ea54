import { HomeScreen } from "#/components/features/home/home-screen.tsx";

async function loadConversationPage() {
  const { default: ConversationPage } = await import("./conversation.tsx");
  return <ConversationPage />;
}

export default function HomePage() {
  return <HomeScreen loadConversationPage={loadConversationPage} />;
}
