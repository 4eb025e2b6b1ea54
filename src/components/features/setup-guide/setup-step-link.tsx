/*
 * Links a setup step to the place where it is done. For a step in the cloud it builds an address
 * on the active backend's host and leaves any tour to that page; for another step it renders an
 * in-app link and hands plain clicks to onStartTour.
 */
import type { ComponentProps, MouseEvent } from "react";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { SetupStep } from "#/utils/setup-guide/setup-steps.ts";
import { buildCloudGuideUrl } from "./build-cloud-guide-url.ts";
import { CloudGuideLink } from "./cloud-guide-link.tsx";

type SetupStepLinkProps = Omit<ComponentProps<"a">, "href"> & {
  step: SetupStep;
  guideOrgId: string | null;
  /** The cloud's page, too, is to begin with a tour. */
  withTour?: boolean;
  onStartTour: (stepId: string) => void;
};

/** To where the step is done. A plain click starts the step's tour, if this app has one. */
export function SetupStepLink({
  step: { id, destination },
  guideOrgId,
  withTour = false,
  onStartTour,
  onClick,
  ...attributes
}: SetupStepLinkProps) {
  const { host } = useActiveBackend().backend;
  if (destination.kind === "cloud") {
    const orgId = destination.withOrg ? guideOrgId : null;
    // The step's id enters the query only with withTour, so the same step can be linked with or
    // without a tour.
    const href = buildCloudGuideUrl(host, destination.path, orgId, withTour ? id : null);
    return <CloudGuideLink {...attributes} href={href} onClick={onClick} />;
  }
  function handleClick(event: MouseEvent<HTMLAnchorElement>) {
    onClick?.(event);
    const hasModifier = event.metaKey || event.altKey || event.ctrlKey || event.shiftKey;
    // Other buttons and modifier keys keep what the browser does with them, such as opening a new
    // tab. The caller's onClick has run by then.
    if (event.button !== 0 || hasModifier) return;
    // Calls off the link's own navigation, so from here the way to the page is up to onStartTour.
    event.preventDefault();
    onStartTour(id);
  }
  return <NavigationLink {...attributes} to={destination.path} onClick={handleClick} />;
}
