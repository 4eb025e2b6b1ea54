import { lazy, Suspense, useState } from "react";
import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useIsTelemetryQuestionOpen } from "#/components/features/analytics/use-is-telemetry-question-open.ts";
import { NavigationContextProvider } from "#/context/navigation-context-provider.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/query/use-backends-health.ts";
import { useSettings } from "#/hooks/query/use-settings.ts";
import { BootstrapLoading } from "./bootstrap-loading.tsx";
import { TelemetryConsentBanner } from "./telemetry-consent-banner.tsx";

const OnboardingModal = lazy(async () => {
  const { OnboardingModal } = await import("#/components/features/onboarding/onboarding-modal.tsx");
  return { default: OnboardingModal };
});
const BackendFormModal = lazy(async () => {
  const { BackendFormModal } =
    await import("#/components/features/backends/backend-form-modal.tsx");
  return { default: BackendFormModal };
});

type Closable = { onClose: () => void };

function OnboardingScreen({ onClose }: Closable) {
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
          <NavigationContextProvider>
            <OnboardingModal onClose={onClose} />
          </NavigationContextProvider>
        )}
      </Suspense>
    </main>
  );
}

/** Asks for the consent first: the onboarding is part of what it is about. */
function LocalOnboarding({ backend, onClose }: Closable & { backend: Backend }) {
  const [hasAnswered, setHasAnswered] = useState(false);
  const { isLoading } = useSettings();
  const isQuestionOpen = useIsTelemetryQuestionOpen();
  const health = useBackendsHealth([backend], { probeDisabledOnce: !isLoading })[backend.id];

  // The onboarding helps with the connection. A server that keeps no answer is not asked for one.
  const isReachable = health?.isConnected !== false;
  if (isReachable && (isLoading || (isQuestionOpen && !hasAnswered))) {
    return (
      <>
        <BootstrapLoading />
        <TelemetryConsentBanner onChoice={() => setHasAnswered(true)} />
      </>
    );
  }
  return <OnboardingScreen onClose={onClose} />;
}

export function FirstRunOnboarding({ onClose }: Closable) {
  const { backend } = useActiveBackend();
  const isLocal = backend.kind === "local" && !isNoBackend(backend) && !getLockedCloudHost();
  return isLocal ? (
    <LocalOnboarding key={backend.id} backend={backend} onClose={onClose} />
  ) : (
    <OnboardingScreen onClose={onClose} />
  );
}
