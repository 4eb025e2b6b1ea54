/*
 * Shows the home page and, once a launch has begun, swaps it for the conversation page without
 * waiting for the router. The launcher reports a launch id, which is kept here; together with the
 * page loaded ahead it decides what is rendered. If that page is not there yet, the home page
 * stays with its box in the launching state until it arrives.
 */
import { useState } from "react";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { LlmNotConfiguredBanner } from "#/components/blocks/llm-not-configured-banner.tsx";
import { NavigationProvider, useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { HomeChatLauncher } from "./home-chat-launcher.tsx";
import { AppUpdateCard, FeedbackButton, HomeAutomations } from "./later-parts.ts";
import { type LoadPage, useConversationPageAhead } from "./use-conversation-page-ahead.ts";

export function HomeScreen({ loadConversationPage }: { loadConversationPage: LoadPage }) {
  const navigation = useNavigation();
  const conversationPage = useConversationPageAhead(loadConversationPage);
  // Both have to hold: a local backend, and a page that is not locked to one cloud host.
  const takesFeedback = useActiveBackend().backend.kind === "local" && !getLockedCloudHost();
  // Null until something is launched. It is never set back here, so the automations stay hidden
  // from then on.
  const [launchId, setLaunchId] = useState<string | null>(null);

  function showLaunch(id: string): void {
    setLaunchId(id);
    if (conversationPage) return;
    // Until that page is there, the user's text stays before their eyes.
    const text = useConversationLaunchStore.getState().launches[id]?.message ?? "";
    // An unknown launch gives an empty text. As the name of the store's function says, a text
    // already in the input is left alone.
    useConversationStore.getState().restoreMessageToInputIfEmpty(text);
  }

  // The page gets the usual navigation with only the conversation id replaced, so it renders as if
  // the route had already changed.
  if (launchId && conversationPage) {
    // The router takes its time to get there. Meanwhile the user would look at an empty box.
    return (
      <NavigationProvider value={{ ...navigation, conversationId: launchId }}>
        {conversationPage}
      </NavigationProvider>
    );
  }
  return (
    <div className="relative flex h-full [scrollbar-gutter:stable] flex-col overflow-y-auto">
      {takesFeedback && (
        <div className="absolute end-4 top-3 max-md:hidden">
          <FeedbackButton />
        </div>
      )}
      <div className="mx-auto flex w-full max-w-3xl flex-col px-4 pb-12">
        {/* Keeps its height when what stands below arrives: nobody wants to miss the box. */}
        <div className="flex min-h-[68vh] flex-col justify-center gap-8 pt-12 pb-8">
          <LlmNotConfiguredBanner />
          <HomeChatLauncher isLaunching={launchId !== null} onLaunch={showLaunch} />
          <AppUpdateCard hideWhenUpToDate />
        </div>
        {!launchId && <HomeAutomations />}
      </div>
    </div>
  );
}
