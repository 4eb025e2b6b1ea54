import { useEffect } from "react";
import { useHomePinnedAutomations } from "#/hooks/automations/use-home-pinned-automations.ts";
import { HomeAutomationsList } from "./home-automations-list.tsx";
import { PinnedAutomationsDashboard } from "./pinned-automations-dashboard.tsx";
import { useHomeAutomations } from "./use-home-automations.ts";

/** Below the box for a new message: what runs by itself. */
export function HomeAutomations() {
  const pins = useHomePinnedAutomations();
  const automations = useHomeAutomations(pins.pinnedIds);
  const goneIds = automations?.goneIds.join("\n");
  const { forget } = pins;
  useEffect(() => {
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
