import { useCallback, useEffect, useState } from "react";
import { writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

const ONBOARDING_COMPLETED_STORAGE_KEY = "velquin-onboarded";
const COMPLETION_EVENT = `${ONBOARDING_COMPLETED_STORAGE_KEY}-change`;

/** For a browser that doesn't keep it: at least this page welcomes nobody twice. */
let isOverHere = false;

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
  const [isCompleted, setIsCompleted] = useState(() => isOverHere || readCompletion());

  useEffect(() => {
    const followOtherTabs = ({ key }: StorageEvent) => {
      if (key !== ONBOARDING_COMPLETED_STORAGE_KEY) return;
      isOverHere = false;
      setIsCompleted(readCompletion());
    };
    const followThisPage = () => setIsCompleted(true);
    window.addEventListener("storage", followOtherTabs);
    window.addEventListener(COMPLETION_EVENT, followThisPage);
    return () => {
      window.removeEventListener("storage", followOtherTabs);
      window.removeEventListener(COMPLETION_EVENT, followThisPage);
    };
  }, []);

  const markCompleted = useCallback(() => {
    writeBrowserStorage("localStorage", ONBOARDING_COMPLETED_STORAGE_KEY, "1");
    isOverHere = true;
    // The browser tells only the other tabs.
    window.dispatchEvent(new Event(COMPLETION_EVENT));
  }, []);
  return { isCompleted, markCompleted };
}
