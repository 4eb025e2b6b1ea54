import { useSyncExternalStore } from "react";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";
import { CHECKLIST_ITEMS } from "./checklist-items.ts";
import { useChecklistCompletion } from "./use-checklist-completion.ts";

const minimized = createBrowserFlag("velquin-checklist-minimized");

export function useSidebarOnboardingChecklist() {
  const completion = useChecklistCompletion();
  const { isPending, setDismissed } = useSidebarOnboardingChecklistDismissed();
  const items = CHECKLIST_ITEMS.map((item) => ({
    ...item,
    isComplete: completion[item.id] === true,
  }));
  return {
    isLoading: !useHasBeen(Object.values(completion).every((isComplete) => isComplete !== null)),
    items,
    completedCount: items.filter(({ isComplete }) => isComplete).length,
    isMinimized: useSyncExternalStore(minimized.subscribe, minimized.read),
    setMinimized: minimized.write,
    isDismissedPending: isPending,
    dismiss: () => setDismissed(true),
  };
}
