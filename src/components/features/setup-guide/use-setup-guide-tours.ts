/*
 * Ties the setup guide to its tours. A tour starts by hand through the returned function, from a
 * step id in the address, or after the event that a step has been done, once the refetched guide
 * tells which step is next. A next step that isn't toured here either opens the guide or sends the
 * browser to an address built from that step's id. Changing the backend, or unmounting, tears down
 * the tour.
 */
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { useSuperAdminSetupGuide } from "#/hooks/cloud/use-super-admin-setup-guide.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { subscribeSuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";
import { getNextSetupStep } from "#/utils/setup-guide/setup-steps.ts";
import { buildCloudGuideUrl, SETUP_TOUR_QUERY_PARAM } from "./build-cloud-guide-url.ts";
import { hasSetupStepTour, startSetupStepTour } from "./setup-step-tours.ts";
import { teardownSetupTour } from "./tour/run-setup-tour.ts";

/** Takes the request out of the address, so that a reload doesn't repeat it. */
function takeTourFromUrl(): string | null {
  const address = new URL(window.location.href);
  const stepId = address.searchParams.get(SETUP_TOUR_QUERY_PARAM);
  if (stepId === null) return null;
  address.searchParams.delete(SETUP_TOUR_QUERY_PARAM);
  // Replacing the entry instead of adding one leaves no address with the request for the Back
  // button to return to. The history state is handed over again so that it survives, and the other
  // query parameters stay.
  window.history.replaceState(window.history.state, "", address);
  return stepId;
}

/**
 * Starts the tours of the guide: those that an address asks for, and the next one whenever a step has
 * been done. Returns the function that starts one by hand.
 */
export function useSetupGuideTours(
  guide: ReturnType<typeof useSuperAdminSetupGuide>,
  setIsOpen: (isOpen: boolean) => void,
): (stepId: string) => void {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const environment = useActiveBackend();
  const { currentPath, currentSearch, navigate, getCurrentPath } = useNavigation();
  const { visible } = guide;

  function startTour(stepId: string) {
    setIsOpen(false);
    // A getter answers at the time of each call. The fallback gives the path of the render that
    // started the tour.
    const navigation = { navigate, getCurrentPath: getCurrentPath ?? (() => currentPath) };
    startSetupStepTour(stepId, navigation, t);
  }

  const continueAfter = useEffectEvent(async (stepId: string) => {
    // `nextStep` is still the step from before the refetch, which is what the finished step is
    // compared with below.
    const { nextStep, guideOrgId, refetch } = guide;
    if (!visible) return;
    const { data } = await refetch();
    // Finishing a step out of turn starts nothing: if step B is done while A is next, the ids
    // differ. The environment is checked after the wait, since the user may have switched backends
    // meanwhile.
    if (!data?.guide_steps || nextStep?.id !== stepId || !isActiveEnvironment(environment)) return;
    const next = getNextSetupStep(data.guide_steps);
    // No next step means that all is done. The same id again means that the refetched guide
    // doesn't count the step as done yet, and going on would repeat its tour.
    if (!next || next.id === stepId) return;
    const { destination } = next;
    if (destination.kind === "tavrel") {
      startTour(next.id);
    } else if (getLockedCloudHost() === null) {
      setIsOpen(true);
    } else {
      const { host } = environment.backend;
      const orgId = destination.withOrg ? guideOrgId : null;
      // This loads a new page, which ends all state in memory, so the next step's id has to travel
      // in the address.
      window.location.assign(buildCloudGuideUrl(host, destination.path, orgId, next.id));
    }
  });
  // One subscription lasts as long as the component, because the effect event reads the latest
  // guide on each call.
  useEffect(() => subscribeSuperAdminSetupStep((stepId) => void continueAfter(stepId)), []);

  const startFromUrl = useEffectEvent(() => {
    const stepId = takeTourFromUrl();
    if (stepId !== null && hasSetupStepTour(stepId)) startTour(stepId);
  });
  // A navigation within the app can bring a request without a new mount, hence `currentSearch`.
  // Until the guide is visible the request stays in the address; once taken it is gone, so a
  // further run finds null.
  useEffect(() => {
    if (visible) startFromUrl();
  }, [visible, currentSearch]);

  // What one cloud is to be set up with is not done on another backend.
  const { id } = environment.backend;
  // The teardown is returned as the cleanup, so it runs when the id changes or on unmount, not on
  // the first mount.
  useEffect(() => teardownSetupTour, [id]);

  return startTour;
}
