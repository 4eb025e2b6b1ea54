import { useEffect, useEffectEvent, useRef, useState } from "react";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { automationCreateEndpointForTarget } from "#/api/automation-service/create-endpoints.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { deriveSetupDraft, mapDraftPathsToFormFields } from "#/manifests/derive-setup-draft.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { getCreateTarget, type TemplateRequest } from "./create-from-setup.ts";
import {
  NO_SETUP_ERRORS,
  readServiceErrors,
  type SetupErrors,
  toSetupErrors,
} from "./setup-errors.ts";

const CHECK_DELAY_MS = 400;

/** What a backend has answered to the request, at the fields that are to blame. */
export function locateServiceErrors(
  body: unknown,
  { entry, values, options }: TemplateRequest,
): SetupErrors {
  const draft = deriveSetupDraft(entry, values, options);
  const { triggerKind, actionKind } = options;
  return toSetupErrors(
    readServiceErrors(body, draft),
    mapDraftPathsToFormFields(entry, triggerKind, actionKind),
  );
}

/** What the backend would say to the request. Null when it can't tell. */
async function checkRequest(
  active: ActiveBackend,
  request: TemplateRequest,
): Promise<SetupErrors | null> {
  const { entry, values, options } = request;
  const draft = deriveSetupDraft(entry, values, options);
  if (!draft) return null;
  const target = getCreateTarget(entry, options.actionKind);
  const endpoint = automationCreateEndpointForTarget(target);
  try {
    const answer = await connect(active, AutomationService).validateDraft({
      automationId: entry.id,
      endpoint,
      draft,
    });
    return answer.valid ? NO_SETUP_ERRORS : locateServiceErrors(answer, request);
  } catch (error) {
    const cannotCheck = [404, 501].includes(getHttpStatus(error) ?? 0);
    if (!cannotCheck) console.error("Automation setup preflight failed:", error);
    return null;
  }
}

/** Has the backend look at the answers before anything is made of them. */
export function useSetupCheck(request: TemplateRequest, onChecked: (errors: SetupErrors) => void) {
  const active = useActiveBackend();
  const latest = useRef(0);
  const [leftFields, setLeftFields] = useState(0);

  /** `isOutdated`: an answer or another check has come in between. */
  async function check(): Promise<{ errors: SetupErrors | null; isOutdated: boolean }> {
    // The check that waits would ask the same, and make this one outdated.
    setLeftFields(0);
    latest.current += 1;
    const number = latest.current;
    const errors = await checkRequest(active, request);
    return { errors, isOutdated: number !== latest.current };
  }

  const checkNow = useEffectEvent(async () => {
    const { errors, isOutdated } = await check();
    if (errors && !isOutdated) onChecked(errors);
  });
  useEffect(() => {
    if (leftFields === 0) return;
    const timer = setTimeout(() => void checkNow(), CHECK_DELAY_MS);
    return () => clearTimeout(timer);
  }, [leftFields]);

  return {
    check,
    /** For when the user leaves a field. */
    checkSoon: () => setLeftFields((count) => count + 1),
    dropChecks: () => void (latest.current += 1),
  };
}
