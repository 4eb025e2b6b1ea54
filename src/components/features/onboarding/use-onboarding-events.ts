/*
 * Reports the start of the onboarding and each change of step to analytics, and hands back two
 * functions for its end. A preview reports nothing. Both effects run after every render and rely
 * on refs to avoid repeats, so they catch up once the settings arrive with the user's consent.
 */
import { useEffect, useRef } from "react";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import type { OnboardingPhase } from "./onboarding-phases.ts";

const ONBOARDING_STARTED_TRACKED_KEY = "velquin-onboarding-started";

type OnboardingPlace = {
  step: OnboardingPhase;
  stepIndex: number;
  totalSteps: number;
  agent: string;
};

/** Tells analytics how far users get, and returns how to tell the end. */
export function useOnboardingEvents(place: OnboardingPlace, { isPreview }: { isPreview: boolean }) {
  const tracking = useTracking();
  const { data: settings } = useSettings();
  const isTracked = !isPreview && settings?.user_consents_to_analytics === true;
  const hasStarted = useRef(false);
  const lastStep = useRef<OnboardingPhase | null>(null);

  useEffect(() => {
    if (!isTracked || hasStarted.current) return;
    // Set before the storage is read, so that later renders don't read it again.
    hasStarted.current = true;
    // The ref is lost on a reload but session storage is not, so one browser tab reports the start
    // once.
    if (readBrowserStorage("sessionStorage", ONBOARDING_STARTED_TRACKED_KEY) !== null) return;
    writeBrowserStorage("sessionStorage", ONBOARDING_STARTED_TRACKED_KEY, "1");
    tracking.trackOnboardingStarted();
  });
  useEffect(() => {
    // Compares the step alone: a new `agent` or `totalSteps` on the same step sends nothing.
    if (!isTracked || lastStep.current === place.step) return;
    lastStep.current = place.step;
    tracking.trackOnboardingStepViewed(place);
  });

  return {
    trackCompleted: () => {
      if (!isPreview) tracking.trackOnboardingCompleted({ agent: place.agent });
    },
    trackSkipped: () => {
      if (!isPreview) tracking.trackOnboardingSkipped(place);
    },
  };
}
