import { useCallback, useEffect, useState } from "react";
import { writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

const ONBOARDING_COMPLETED_STORAGE_KEY = "velquin-onboarded";

/** Whoever cannot store that it is over must not be welcomed at every visit. */
function readCompletion(): boolean {
  try {
    return window.localStorage.getItem(ONBOARDING_COMPLETED_STORAGE_KEY) !== null;
  } catch {
    return true;
  }
}

/** Whether the first-run onboarding is over, however it ended. */
export function useOnboardingCompletion() {
  const [isCompleted, setIsCompleted] = useState(readCompletion);

  useEffect(() => {
    const followOtherTabs = ({ key }: StorageEvent) => {
      if (key === ONBOARDING_COMPLETED_STORAGE_KEY) setIsCompleted(readCompletion());
    };
    window.addEventListener("storage", followOtherTabs);
    return () => window.removeEventListener("storage", followOtherTabs);
  }, []);

  const markCompleted = useCallback(() => {
    writeBrowserStorage("localStorage", ONBOARDING_COMPLETED_STORAGE_KEY, "1");
    // The browser tells only the other tabs.
    window.dispatchEvent(new StorageEvent("storage", { key: ONBOARDING_COMPLETED_STORAGE_KEY }));
    setIsCompleted(true);
  }, []);
  return { isCompleted, markCompleted };
}
