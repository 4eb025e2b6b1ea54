/*
 * Reports the course of one template's setup to analytics. The opening and the obstacles are
 * reported by effects, the rest through the returned functions, which the caller invokes as each
 * step ends. Blocked events carry a stage, a reason and an error code, and a field where one is to
 * blame.
 */
import { useEffect, useEffectEvent } from "react";
import { useTracking } from "#/hooks/use-tracking.ts";
import type { SetupFieldError } from "#/manifests/setup-form.ts";
import type { SetupErrors } from "./setup-errors.ts";

/** What keeps the user from the form. */
export type SetupObstacle = { reason: string; errorCode: "unsupported" | "prerequisites_blocked" };

/** Tells analytics how far a setup gets, and what stops it. */
export function useSetupTracking(automationId: string, obstacle: SetupObstacle | null) {
  const tracking = useTracking();
  const trackOpened = useEffectEvent(() =>
    tracking.trackAutomationSetupOpened({ automationId, entryPoint: "setup_dialog" }),
  );
  // The empty dependency list ties the event to mounting, so later renders don't report another
  // opening.
  useEffect(() => trackOpened(), []);
  const trackObstacle = useEffectEvent(() => {
    if (!obstacle) return;
    tracking.trackAutomationSetupBlocked({ automationId, stage: "prerequisites", ...obstacle });
  });
  // Depends on the code alone, because the obstacle may be a new object on each render. Going from
  // null to "unsupported" is reported; a changed reason under the same code isn't.
  useEffect(() => trackObstacle(), [obstacle?.errorCode]);

  return {
    trackFieldErrors(errors: Readonly<Record<string, SetupFieldError>>): void {
      for (const [field, { code: errorCode }] of Object.entries(errors)) {
        const blocked = { stage: "form", reason: "local_validation", field, errorCode };
        tracking.trackAutomationSetupBlocked({ automationId, ...blocked });
      }
    },
    trackServiceErrors(
      { fieldErrors, formErrors }: SetupErrors,
      stage: "preflight" | "submit",
    ): void {
      const why = { reason: "service_validation", errorCode: "service_error" };
      const blocked = { automationId, stage, ...why };
      const fields = Object.keys(fieldErrors);
      // Each blamed field gives one event and all form errors together one more: two fields and
      // three form errors make three events.
      for (const field of fields) tracking.trackAutomationSetupBlocked({ ...blocked, field });
      // A failed submit that blames no field is still reported once, whereas a preflight without
      // errors reports nothing.
      const isUnexplained = stage === "submit" && fields.length === 0;
      if (formErrors.length > 0 || isUnexplained) tracking.trackAutomationSetupBlocked(blocked);
    },
    trackValidated: () => tracking.trackAutomationSetupValidated({ automationId }),
    trackCreated: () => tracking.trackAutomationSetupCreated({ automationId, setupMode: "direct" }),
    trackFailed: () => tracking.trackAutomationSetupFailed({ automationId, setupMode: "direct" }),
  };
}
