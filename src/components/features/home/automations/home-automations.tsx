/*
 * Puts together the automation part of the home page: recommendations that can be dismissed, then
 * the pinned cards and the list. Pins and run states are read once for both, so a pin set in one
 * shows in the other. The pinned ids go into the automations hook, which reports those that are
 * gone, and an effect has them forgotten.
 */
import { useEffect } from "react";
import { RecommendedAutomationsLauncher } from "#/components/blocks/automation-templates/recommended-automations-launcher.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useHomePinnedAutomations } from "#/hooks/automations/use-home-pinned-automations.ts";
import {
  setHomeRecommendedAutomationsDismissed,
  useHomeRecommendedAutomationsDismissed,
} from "#/hooks/use-home-recommended-automations-dismissed.ts";
import { hasAutomationInterface } from "#/manifests/automation-interface.ts";
import { HomeAutomationsList } from "./home-automations-list.tsx";
import { PinnedAutomationsDashboard } from "./pinned-automations-dashboard.tsx";
import { useHomeAutomations } from "./use-home-automations.ts";

function OwnAutomations() {
  const pins = useHomePinnedAutomations();
  const automations = useHomeAutomations(pins.pinnedIds);
  // Joined to a string so that the effect compares by value: ["a", "b"] becomes "a\nb" each time,
  // while a new array would set it off on every render. This needs ids without line breaks.
  const goneIds = automations?.goneIds.join("\n");
  const { forget } = pins;
  useEffect(() => {
    // Undefined before the automations are there, and "" when none is gone, both stop here;
    // "".split("\n") would otherwise pass one empty id to `forget`.
    if (goneIds) forget(goneIds.split("\n"));
    // oxlint-disable-next-line react/exhaustive-deps
  }, [goneIds]);
  if (!automations) return null;
  const { enabled, pinned, getState } = automations;
  return (
    <>
      <PinnedAutomationsDashboard automations={pinned} getState={getState} pins={pins} />
      <HomeAutomationsList automations={enabled} getState={getState} pins={pins} />
    </>
  );
}

/** Below the box for a new message: what runs by itself, and what could. */
export function HomeAutomations() {
  // Both go into the key of `OwnAutomations`, so a change of backend or organization mounts it
  // anew and an expanded list isn't carried over.
  const { backend, orgId } = useActiveBackend();
  const isDismissed = useHomeRecommendedAutomationsDismissed();
  if (!hasAutomationInterface()) return null;
  return (
    <>
      {!isDismissed && (
        <RecommendedAutomationsLauncher
          variant="rail"
          dismissible
          onDismiss={() => setHomeRecommendedAutomationsDismissed(true)}
        />
      )}
      <OwnAutomations key={`${backend.id} ${orgId}`} />
    </>
  );
}
