const ONBOARDING_PREVIEW_PARAM = "previewOnboardingStep";
const ONBOARDING_PREVIEW_MAX_STEP = 3;

/** The step at which an address asks to see the onboarding, whether or not it is over; null for none. */
export function getOnboardingPreviewStep(search: string): number | null {
  const step = Number.parseInt(new URLSearchParams(search).get(ONBOARDING_PREVIEW_PARAM) ?? "", 10);
  return step >= 0 && step <= ONBOARDING_PREVIEW_MAX_STEP ? step : null;
}

export function isOnboardingPreview(search: string): boolean {
  return getOnboardingPreviewStep(search) !== null;
}
