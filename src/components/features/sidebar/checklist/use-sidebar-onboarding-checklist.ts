/*
 * Joins the checklist items with what is done and with the minimized and dismissed states into the
 * one object that the list renders from. Minimizing is kept in a browser flag, while dismissing
 * goes through its own settings hook and can be pending.
 */
import { useSyncExternalStore } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";
import { CHECKLIST_ITEMS } from "./checklist-items.ts";
import { useChecklistCompletion } from "./use-checklist-completion.ts";

const minimized = createBrowserFlag("velquin-checklist-minimized");

export function useSidebarOnboardingChecklist() {
  const completion = useChecklistCompletion();
  const { isPending, setDismissed } = useSidebarOnboardingChecklistDismissed();
  const { backend } = useActiveBackend();
  // An item dropped here is missing from the count too, so the list can still be completed on a
  // backend without automations.
  const offered = CHECKLIST_ITEMS.filter(
    ({ id }) => id !== "schedule-task" || offers(backend, "automations"),
  );
  // Null and false both become false here.
  const items = offered.map((item) => ({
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
