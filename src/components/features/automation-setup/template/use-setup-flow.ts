/*
 * Drives the setup of one template by deriving a stage on each render and letting goOn do what
 * that stage calls for. The answers live in the form hook, while this one holds the errors, the
 * refusal count and a snapshot of the answers that passed. From the form, local validation runs
 * first and the backend's check second; a pass leads to review, from where the request is sent or
 * a conversation starts. Changing an answer makes the snapshot differ, which leads back to the
 * form.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { useStartAutomationSetupConversation } from "#/components/blocks/launch/use-start-automation-setup.ts";
import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import { buildSetupAgentMessage } from "#/manifests/setup-agent-message.ts";
import {
  type SetupFieldError,
  type SetupFormValue,
  validateSetupForm,
} from "#/manifests/setup-form.ts";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { getApiErrorBody } from "#/utils/errors/api-error-message.ts";
import { isOutcomeUnknown } from "#/utils/errors/transient-error-retry.ts";
import { notifySuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";
import { describeRequest } from "./create-from-setup.ts";
import {
  describeFieldError,
  hasSetupErrors,
  NO_SETUP_ERRORS,
  type SetupErrors,
} from "./setup-errors.ts";
import { useCreateFromSetup } from "./use-create-from-setup.ts";
import { locateServiceErrors, useSetupCheck } from "./use-setup-check.ts";
import { type SetupForm, useSetupForm } from "./use-setup-form.ts";
import { type MissingIntegration, useSetupPrerequisites } from "./use-setup-prerequisites.ts";
import { type SetupObstacle, useSetupTracking } from "./use-setup-tracking.ts";

/**
 * Computed by getStage on each render and not stored, so it follows the answers and the backend
 * without being kept in step by hand.
 */
export type SetupStage = "loading" | "unsupported" | "prerequisites" | "form" | "review";

/**
 * Describes for analytics what keeps the user from the form. Unmet needs "a" and "b" give the
 * reason "a,b"; when none are listed the reason is "unsupported".
 */
function getObstacle(
  stage: SetupStage,
  { unmet }: SetupForm,
  blocking: readonly MissingIntegration[],
): SetupObstacle | null {
  if (stage === "unsupported") {
    return { reason: unmet.join(",") || "unsupported", errorCode: "unsupported" };
  }
  // Optional integrations can bring up the prerequisites stage on their own, but they block
  // nothing and so are no obstacle.
  if (stage !== "prerequisites" || blocking.length === 0) return null;
  const reason = blocking.map(({ id }) => id).join(",");
  return { reason, errorCode: "prerequisites_blocked" };
}

/**
 * Copies the record without one key, because React state must not be changed in place. A name that
 * isn't there gives an equal copy.
 */
function omit<Value>(record: Readonly<Record<string, Value>>, name: string) {
  const { [name]: _omitted, ...others } = record;
  return others;
}

/** Takes the user from what a template needs, over its form, to the automation. */
export function useSetupFlow(entry: SetupManifestEntry, onClose: () => void) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { navigate } = useNavigation();
  const form = useSetupForm(entry);
  const { request } = form;
  const isAssisted = entry.setup.mode === "assisted";
  const { blocking, optional, isLoading: isResolving } = useSetupPrerequisites(entry);
  const creation = useCreateFromSetup(entry.id);
  const conversation = useStartAutomationSetupConversation();

  const [hasSeenPrerequisites, setHasSeenPrerequisites] = useState(false);
  // Kept apart from the service errors because these are still codes to be described, whereas the
  // backend's are already text.
  const [localErrors, setLocalErrors] = useState<Readonly<Record<string, SetupFieldError>>>({});
  const [serviceErrors, setServiceErrors] = useState<SetupErrors>(NO_SETUP_ERRORS);
  const { check, checkSoon, dropChecks } = useSetupCheck(request, setServiceErrors);
  /** The answers that have passed every check. */
  const [passed, setPassed] = useState<string | null>(null);
  // A string that stands for the request, so a plain comparison with `passed` tells whether
  // anything has changed since the check.
  const answers = describeRequest(request);
  const [refusals, setRefusals] = useState(0);
  const countRefusal = () => setRefusals((count) => count + 1);

  function getStage(): SetupStage {
    // The order of these tests matters. A finished creation counts as loading because success also
    // forgets the kept setup, which the tests below would otherwise judge as a fresh one.
    if (form.isLoading || isResolving || creation.isDone) return "loading";
    // Comes before the support and prerequisite tests: a request that may have succeeded can only
    // be sent again from review, even if `passed` is null after a remount.
    if (creation.isUnanswered) return "review";
    if (!form.isSupported) return "unsupported";
    const isMissingSome = blocking.length + optional.length > 0;
    if (isMissingSome && !hasSeenPrerequisites) return "prerequisites";
    return passed === answers ? "review" : "form";
  }
  const stage = getStage();
  const tracking = useSetupTracking(entry.id, getObstacle(stage, form, blocking));

  async function checkForm(): Promise<void> {
    const { triggerKind, actionKind } = form;
    const { setup } = entry;
    const found = validateSetupForm(setup, request.values, form.overrides, triggerKind, actionKind);
    // Errors of fields that aren't shown are dropped, since the user would have no way to correct
    // them and could not go on.
    const shown = form.shownFields.flatMap(([name]) => {
      const error = found[name];
      return error ? [[name, error] as const] : [];
    });
    const errors = Object.fromEntries(shown);
    setLocalErrors(errors);
    tracking.trackFieldErrors(errors);
    if (shown.length > 0) return countRefusal();

    const { errors: refusal, isOutdated } = await check();
    // An answer or a newer check came in between, so this result no longer fits. The user stays in
    // the form and no error is set.
    if (isOutdated) return;
    // Null means that the backend can't tell. That clears the old errors and lets the user pass,
    // so a backend without this check doesn't block the setup.
    setServiceErrors(refusal ?? NO_SETUP_ERRORS);
    if (refusal && hasSetupErrors(refusal)) {
      tracking.trackServiceErrors(refusal, "preflight");
      return countRefusal();
    }
    tracking.trackValidated();
    // `answers` is from the render in which the check began. If the answers have changed since,
    // the two strings differ and the stage stays at the form.
    setPassed(answers);
  }

  function create(): void {
    // TanStack Query runs the callbacks of useCreateFromSetup before these, so the note of the
    // sent request is already dealt with here. These ones are skipped if the component has
    // unmounted.
    creation.create(request, {
      onSuccess({ id }) {
        tracking.trackCreated();
        notifySuperAdminSetupStep("first-automation");
        // Another backend doesn't know it.
        if (isActiveEnvironment(active)) void navigate(automationDetailPath(id), { replace: true });
        else onClose();
      },
      onError(error) {
        tracking.trackFailed();
        const errors = locateServiceErrors(getApiErrorBody(error), request);
        tracking.trackServiceErrors(errors, "submit");
        // The automation may exist after all. The note of the sent request stays, which holds the
        // stage at review, and going on repeats the request.
        if (isOutcomeUnknown(error)) return;
        // Used when the backend's answer blames nothing in particular, so that the user still sees
        // why he is back in the form.
        const unexplained = { fieldErrors: {}, formErrors: [t(I18nKey.SETUP$SUBMIT_FAILED)] };
        setServiceErrors(hasSetupErrors(errors) ? errors : unexplained);
        // Leads back to the form, where the errors can be corrected; the same answers must pass
        // the checks again.
        setPassed(null);
        countRefusal();
      },
    });
  }

  /** An agent goes on with the answers. */
  const agentMessage = buildSetupAgentMessage(entry, request.values);
  function startConversation(): void {
    conversation.startAutomationSetupConversation({
      query: agentMessage,
      draft: EMPTY_AUTOMATION_FORM_SESSION,
      entryPoint: "automation_template",
      templateId: entry.id,
    });
  }

  function goOn(): void {
    if (stage === "prerequisites") setHasSeenPrerequisites(true);
    else if (stage === "form") void checkForm();
    else if (isAssisted) startConversation();
    else create();
  }

  function answer(name: string, value: SetupFormValue): void {
    // Makes a running check outdated, so that errors found for the old answer don't appear at the
    // new one.
    dropChecks();
    form.setAnswer(name, value);
    // Only the error of the answered field goes. Those of other fields stay until the next check,
    // and so do the backend's form errors below.
    setLocalErrors((errors) => omit(errors, name));
    setServiceErrors(({ fieldErrors, formErrors }) => ({
      fieldErrors: omit(fieldErrors, name),
      formErrors,
    }));
  }

  /** Another choice brings other questions. */
  function clearErrors(): void {
    // Without this, a check begun for the old choice could bring its errors back after they are
    // cleared.
    dropChecks();
    setLocalErrors({});
    setServiceErrors(NO_SETUP_ERRORS);
  }

  // A local error hides the backend's error for the same field.
  function getFieldError(name: string): string | undefined {
    const error = localErrors[name];
    return error ? describeFieldError(error, t) : serviceErrors.fieldErrors[name];
  }

  const isSubmitting = creation.isPending || conversation.isPending;
  // Unanswered with nothing under way means that the answer was lost. While a request runs, the
  // first or a repeated one, the message is held back.
  const isConnectionLost = creation.isUnanswered && !isSubmitting;
  return {
    stage,
    form,
    blocking,
    optional,
    isSubmitting,
    canGoBack: !isSubmitting && !creation.isUnanswered,
    formErrors: isConnectionLost ? [t(I18nKey.STATUS$CONNECTION_LOST)] : serviceErrors.formErrors,
    getFieldError,
    /** How often the user could not go on for errors. */
    refusals,
    goOn,
    // Clearing the snapshot is enough: review needs it to match, and the answers themselves are
    // kept.
    goBack: () => setPassed(null),
    /** For a deployment that can't make it of the form. Null where there is nothing to tell an agent. */
    startConversation: !isAssisted && agentMessage ? startConversation : null,
    answer,
    chooseTrigger: (kind: string): void => {
      clearErrors();
      form.chooseTrigger(kind);
    },
    chooseAction: (kind: string): void => {
      clearErrors();
      form.chooseAction(kind);
    },
    checkSoon,
  };
}

export type SetupFlow = ReturnType<typeof useSetupFlow>;
