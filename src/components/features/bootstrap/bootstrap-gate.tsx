/*
 * Decides what stands in the place of the page. One hook names the screen, given whether the
 * onboarding is completed, and the switch renders it. The children are rendered in the "page" case
 * alone, so their effects don't run before then, and they unmount if the answer changes later.
 */
import { lazy, type ReactNode, Suspense } from "react";
import { useOnboardingCompletion } from "#/hooks/use-onboarding-completion.ts";
import { BootstrapLoading } from "./bootstrap-loading.tsx";
import { FirstRunOnboarding, type RenderOnboarding } from "./first-run-onboarding.tsx";
import { MissingAgentServerScreen } from "./missing-agent-server-screen.tsx";
import { TelemetryConsentBanner } from "./telemetry-consent-banner.tsx";
import { useGateScreen } from "./use-gate-screen.ts";
import { WakingAgentScreen } from "./waking-agent-screen.tsx";

/**
 * Loaded only when a key is wanted; lazy takes the module's default export, and the Suspense below
 * covers the wait.
 */
const ApiKeyEntryScreen = lazy(() => import("./api-key-entry-screen.tsx"));

/** Lets the page show once there is a backend that it can work with. */
export function BootstrapGate({
  renderOnboarding,
  children,
}: {
  renderOnboarding: RenderOnboarding;
  children: ReactNode;
}) {
  const { isCompleted, markCompleted } = useOnboardingCompletion();
  switch (useGateScreen(isCompleted)) {
    case "first-run":
      return <FirstRunOnboarding onClose={markCompleted} renderOnboarding={renderOnboarding} />;
    case "loading":
      return <BootstrapLoading />;
    case "waking-agent":
      return <WakingAgentScreen />;
    case "api-key":
      return (
        <Suspense fallback={<BootstrapLoading />}>
          <ApiKeyEntryScreen />
        </Suspense>
      );
    case "missing-server":
      return <MissingAgentServerScreen />;
    case "page":
      return (
        <>
          {children}
          <TelemetryConsentBanner />
        </>
      );
  }
}
