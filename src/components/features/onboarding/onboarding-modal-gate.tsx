import { lazy, Suspense } from "react";
import { SEEDED_DEFAULT_BACKEND_ID } from "#/api/backend-registry/fixed-backends.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useOnboardingCompletion } from "#/hooks/use-onboarding-completion.ts";
import { hasConfiguredLlm } from "./has-configured-llm.ts";
import { getOnboardingPreviewStep } from "./onboarding-preview.ts";

const OnboardingModal = lazy(async () => {
  const { OnboardingModal } = await import("./onboarding-modal.tsx");
  return { default: OnboardingModal };
});

/** Shows the onboarding over a page: to whoever still needs it, and where the address asks for it. */
export function OnboardingModalGate() {
  const previewStep = getOnboardingPreviewStep(useNavigation().currentSearch ?? "");
  const isPreview = previewStep !== null;
  const { isCompleted, markCompleted } = useOnboardingCompletion();
  const { backend } = useActiveBackend();
  const { data: settings, isLoading } = useSettings();

  // Only the agent server that comes with the page is certain to be new to its user.
  const isOwnChoice = backend.kind === "cloud" || backend.id !== SEEDED_DEFAULT_BACKEND_ID;
  const isSetUp = isOwnChoice && (isLoading || hasConfiguredLlm(settings));
  if (!isPreview && (isCompleted || getLockedCloudHost() || isSetUp)) return null;
  return (
    <Suspense>
      <OnboardingModal
        initialStep={previewStep ?? 0}
        isPreview={isPreview}
        onClose={() => {
          if (!isPreview) markCompleted();
        }}
      />
    </Suspense>
  );
}
