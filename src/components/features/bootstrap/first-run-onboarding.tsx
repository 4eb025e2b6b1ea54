import { lazy, type ReactNode, Suspense, useState } from "react";
import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useIsTelemetryQuestionOpen } from "./use-is-telemetry-question-open.ts";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { BootstrapLoading } from "./bootstrap-loading.tsx";
import { TelemetryConsentBanner } from "./telemetry-consent-banner.tsx";

const BackendFormModal = lazy(async () => {
  const { BackendFormModal } = await import("#/components/blocks/backends/backend-form-modal.tsx");
  return { default: BackendFormModal };
});

/** Leads the user through the first steps, and says when they are done. */
export type RenderOnboarding = (onClose: () => void) => ReactNode;

type OnboardingProps = { onClose: () => void; renderOnboarding: RenderOnboarding };

function OnboardingScreen({ onClose, renderOnboarding }: OnboardingProps) {
  return (
    <main data-testid="first-run-onboarding-screen" className="h-full">
      <Suspense fallback={<BootstrapLoading />}>
        {getLockedCloudHost() ? (
          <BackendFormModal
            mode="add"
            source="manage_backends_modal"
            hideCloseButton
            onClose={onClose}
          />
        ) : (
          <NavigationContextProvider>{renderOnboarding(onClose)}</NavigationContextProvider>
        )}
      </Suspense>
    </main>
  );
}

/** Asks for the consent first: the onboarding is part of what it is about. */
function LocalOnboarding({ backend, ...onboarding }: OnboardingProps & { backend: Backend }) {
  const [hasAnswered, setHasAnswered] = useState(false);
  const { isLoading } = useSettings();
  const isQuestionOpen = useIsTelemetryQuestionOpen();
  const health = useBackendsHealth([backend], { probeDisabledOnce: !isLoading })[backend.id];

  // The onboarding helps with the connection. A server that keeps no answer is not asked for one.
  const isConnected = health?.isConnected ?? null;
  const isQuestionDue = isLoading || (isQuestionOpen && !hasAnswered);
  // Before the first word of the server, the onboarding would show a step that is gone at once.
  if (isConnected === null || (isConnected && isQuestionDue)) {
    return (
      <>
        <BootstrapLoading />
        <TelemetryConsentBanner onChoice={() => setHasAnswered(true)} />
      </>
    );
  }
  return <OnboardingScreen {...onboarding} />;
}

export function FirstRunOnboarding(onboarding: OnboardingProps) {
  const { backend } = useActiveBackend();
  const isLocal = backend.kind === "local" && !isNoBackend(backend) && !getLockedCloudHost();
  return isLocal ? (
    <LocalOnboarding key={backend.id} backend={backend} {...onboarding} />
  ) : (
    <OnboardingScreen {...onboarding} />
  );
}
