import type { ComponentProps } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useAutomations } from "#/hooks/automations/use-automations.ts";
import { hasAutomationInterface } from "#/manifests/automation-interface.ts";
import { LaunchDialog } from "./launch-dialog.tsx";
import { RecommendedAutomationsRail } from "./recommended-automations-rail.tsx";
import { RecommendedAutomationsSection } from "./recommended-automations-section.tsx";
import type { TemplateAvailabilityProps } from "./template-availability-props.ts";
import { useAutomationLaunch } from "./use-automation-launch.ts";
import { useLaunchSurroundings } from "./use-launch-surroundings.ts";

type RailProps = ComponentProps<typeof RecommendedAutomationsRail>;
type SectionProps = ComponentProps<typeof RecommendedAutomationsSection>;

/** The line, without the automations that are there already. */
function Rail(props: Omit<RailProps, "installedAutomations">) {
  const health = useAutomationHealth();
  const { data, isLoading } = useAutomations({ enabled: health.data?.status === "ok" });
  // Cards that vanish a moment later would take the page along.
  if (health.isLoading || isLoading) return null;
  return <RecommendedAutomationsRail {...props} installedAutomations={data?.automations ?? []} />;
}

type LauncherProps = {
  /** Called once the page is on its way to the form or to the new conversation. */
  onLaunched?: () => void;
} & (
  | ({ variant: "rail" } & Pick<RailProps, "className" | "dismissible" | "onDismiss">)
  | ({ variant?: "catalog" } & Pick<
      SectionProps,
      "query" | "onClearQuery" | "filters" | "onFiltersChange" | "scrollableGrid"
    >)
);

function Launcher({ onLaunched, ...view }: LauncherProps) {
  const { surroundings, availability, isLoading } = useLaunchSurroundings();
  const launch = useAutomationLaunch(surroundings, { onLaunched });
  if (isLoading) return null;
  const offered: TemplateAvailabilityProps = {
    hiddenAutomationIds: availability.hidden,
    unlikelyAutomations: availability.unlikely,
    suggestedAutomations: availability.suggested,
  };
  return (
    <>
      {view.variant === "rail" ? (
        <Rail {...view} {...offered} onSelect={launch.select} />
      ) : (
        <RecommendedAutomationsSection
          {...view}
          {...offered}
          installedServers={surroundings.servers}
          getNativeIntegration={surroundings.getNativeIntegration}
          onSelect={launch.select}
        />
      )}
      {launch.step && <LaunchDialog step={launch.step} launch={launch} />}
    </>
  );
}

/** Shows ready-made automations, and leads from a click on one to its start. */
export function RecommendedAutomationsLauncher(props: LauncherProps) {
  const { backend, orgId } = useActiveBackend();
  if (!hasAutomationInterface() || !offers(backend, "automations")) return null;
  // What the user is being asked belongs to one backend.
  return <Launcher key={`${backend.id} ${orgId}`} {...props} />;
}
