import { AppUpdateCard } from "#/components/blocks/app-version/app-update-card.tsx";
import { LlmNotConfiguredBanner } from "#/components/blocks/llm-not-configured-banner.tsx";
import { HomeChatLauncher } from "./home-chat-launcher.tsx";

export function HomeScreen() {
  return (
    <div className="mx-auto flex min-h-full w-full max-w-3xl flex-col justify-center gap-8 px-4 py-10">
      <LlmNotConfiguredBanner />
      <HomeChatLauncher />
      <AppUpdateCard hideWhenUpToDate />
    </div>
  );
}
