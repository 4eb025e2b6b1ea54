/*
 * Shows the home screen and gives it a function that loads the conversation page, whose code
 * thereby stays out of this page's static imports.
 */
import { useLocation } from "react-router";
import { ChatContent, ConversationLaunchView } from "#/components/features/chat/later-parts.ts";
import { HomeScreen } from "#/components/features/home/home-screen.tsx";
import { OnboardingModalGate } from "#/components/features/onboarding/onboarding-modal-gate.tsx";
import { isOnboardingPreview } from "#/components/features/onboarding/onboarding-preview.ts";

async function loadConversationPage() {
  // The imports run side by side, and one that fails rejects the whole. Only the first result is
  // used; the others are awaited so that they are there once the page is shown.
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
  const { search } = useLocation();
  return (
    <>
      <HomeScreen loadConversationPage={loadConversationPage} />
      {/* A preview is shown over every page, by the layout. */}
      {!isOnboardingPreview(search) && <OnboardingModalGate />}
    </>
  );
}
