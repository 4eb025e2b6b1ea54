/*
 * Holds the in-app tours as data, keyed by step id, and starts them. Each tour leads by a click
 * into a dialog and then waits for the completion event of its own step. The stops hold
 * translation keys, which startSetupStepTour turns into texts before it hands them to
 * runSetupTour. The anchors are test ids set by other components, so renaming one there leaves a
 * tour without its stop.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { SUPER_ADMIN_SETUP_STEPS } from "#/utils/setup-guide/setup-steps.ts";
import { runSetupTour } from "./tour/run-setup-tour.ts";
import type { SetupTourNavigation, SetupTourStop } from "./tour/setup-tour.ts";

/**
 * The route is left out because startSetupStepTour takes it from the step's destination, so paths
 * aren't repeated in the table.
 */
type TranslatedStop = Omit<SetupTourStop, "title" | "body" | "route"> & {
  titleKey: I18nKey;
  bodyKey: I18nKey;
};

const marked = (name: string) => `[data-testid="${name}"]`;
/**
 * Matches by prefix: with "mcp-marketplace-card-" a click on any card of the marketplace counts,
 * whereas marked wants one exact id.
 */
const markedFrom = (beginning: string) => `[data-testid^="${beginning}"]`;

/** For the steps that are done in this app. */
export const SETUP_STEP_TOURS: Partial<Record<string, readonly TranslatedStop[]>> = {
  "connect-git": [
    {
      anchor: marked("mcp-marketplace-card-github"),
      advanceOnClick: marked("mcp-marketplace-card-github"),
      hideFooter: true,
      side: "top",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_PICK_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_PICK_BODY,
    },
    {
      anchor: marked("mcp-install-modal"),
      waitForComplete: "connect-git",
      interactive: true,
      side: "left",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_TOKEN_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_TOKEN_BODY,
    },
  ],
  "first-automation": [
    {
      anchor: marked("recommended-automations-section"),
      advanceOnClick: markedFrom("recommended-automation-card-"),
      hideFooter: true,
      side: "top",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_TEMPLATE_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_TEMPLATE_BODY,
    },
    {
      anchor: marked("setup-dialog"),
      waitForComplete: "first-automation",
      interactive: true,
      side: "left",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_AUTOMATION_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_AUTOMATION_BODY,
    },
  ],
  "add-integration": [
    {
      anchor: marked("mcp-marketplace-section"),
      advanceOnClick: markedFrom("mcp-marketplace-card-"),
      hideFooter: true,
      side: "top",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_MCP_ADD_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_MCP_ADD_BODY,
    },
    {
      anchor: marked("mcp-install-modal"),
      waitForComplete: "add-integration",
      interactive: true,
      side: "left",
      titleKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_MCP_FORM_TITLE,
      bodyKey: I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_MCP_FORM_BODY,
    },
  ],
};

/**
 * Looks at own keys only, so an inherited name such as "toString" doesn't pass for a step.
 */
export const hasSetupStepTour = (stepId: string): boolean =>
  Object.hasOwn(SETUP_STEP_TOURS, stepId);

/** Goes to the step's page and leads the user through it. Nothing for a step without a tour. */
export function startSetupStepTour(
  stepId: string,
  navigation: SetupTourNavigation,
  t: TFunction<"velquin">,
): void {
  const { destination } = SUPER_ADMIN_SETUP_STEPS.find(({ id }) => id === stepId) ?? {};
  // An unknown id ends here too, as the fallback to an empty object leaves destination undefined.
  if (!hasSetupStepTour(stepId) || destination?.kind !== "tavrel") return;
  // Only the stop at index 0 gets a route. The second stop of each tour is a dialog that the
  // user's click opens, so it needs no navigation.
  const stops = SETUP_STEP_TOURS[stepId]?.map(({ titleKey, bodyKey, ...stop }, index) => ({
    ...stop,
    route: index === 0 ? destination.path : undefined,
    title: t(titleKey),
    body: t(bodyKey),
  }));
  // Not awaited, because the promise resolves only when the tour is over, and that depends on the
  // user. The labels are translated once, so a change of language doesn't reach a tour that is
  // running.
  void runSetupTour({ stops: stops ?? [] }, navigation, {
    next: t(I18nKey.ONBOARDING$NEXT),
    previous: t(I18nKey.ONBOARDING$BACK),
    done: t(I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_DONE),
  });
}
