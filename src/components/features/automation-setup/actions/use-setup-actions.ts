/*
 * Holds the actions of the setup form: save a draft, test, create, update and close. The first
 * four pass through run, which lets one proceed at a time and turns its result into a save state,
 * a notice and field errors. Requests are built from the written form values, and what the server
 * answers is noted in the form session, from where it reaches the next render. Creating ends in
 * two steps: the new path is stored first, and an effect leaves the page once no webhook secret is
 * left to read.
 */
import { type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import {
  resolveDraftEndpoint,
  resolveDraftKind,
} from "#/api/automation-service/draft-endpoints.ts";
import { AutomationSetupService, type SetupRequest } from "#/api/automation-service/setup-calls.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationRuns } from "#/hooks/automations/use-automation-runs.ts";
import { useFactories, useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import {
  AUTOMATION_DETAIL_QUERY_KEY,
  AUTOMATION_DRAFTS_QUERY_KEY,
  AUTOMATION_FORM_QUERY_KEY,
  AUTOMATION_RUNS_QUERY_KEY,
  AUTOMATIONS_QUERY_KEY,
  FACTORIES_QUERY_KEY,
} from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath, automationDraftPath } from "#/manifests/automation-routes.ts";
import {
  clearAutomationFormSession,
  discardAutomationForm,
  isPageForm,
  patchAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import { automationToSetupFormState } from "#/utils/automation-setup/automation-to-form.ts";
import { CUSTOM_CODE_FILE_NAME } from "#/utils/automation-setup/custom-script.ts";
import { draftToFormSession } from "#/utils/automation-setup/draft-to-form.ts";
import {
  buildSampleEventPayload,
  DEFAULT_EVENT_SOURCE,
  parseEventPayload,
  splitCommaList,
} from "#/utils/automation-setup/event-trigger.ts";
import { buildFormKey, buildUntouchedFormKey } from "#/utils/automation-setup/form-values.ts";
import {
  buildCustomBody,
  buildDraftBody,
  buildPresetBody,
  buildUpdateBody,
  DRAFT_TARBALL_PLACEHOLDER_PATH,
  getAutomationName,
  getPluginsToSend,
  parsePluginConfig,
} from "#/utils/automation-setup/request-bodies.ts";
import { isWithinYear, normalizeDateTime } from "#/utils/automation-setup/schedule-to-cron.ts";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { getApiErrorBody, getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { readServiceErrors, type ServiceError } from "../template/setup-errors.ts";
import type { SetupContext } from "../form/use-setup-context.ts";
import type { SetupForm } from "../form/use-setup-form.ts";
import { useCustomWebhook } from "../form/use-custom-webhook.ts";
import { findMissingValue, isSetupScriptReachable } from "./find-missing-value.ts";
import type { SetupTags } from "./use-setup-tags.ts";
import { useServerDraft } from "./use-server-draft.ts";

/**
 * Bounds what the page can tell: a failure older than these runs appears neither in the list nor
 * among the problems.
 */
const RUN_LIMIT = 10;

/**
 * "idle" also stands for an action that saves nothing and for one stopped by an incomplete form.
 */
type SaveState = "idle" | "saving" | "saved" | "error";
/** Of the form as it was then. */
type Outcome = {
  /**
   * The form key of the render in which the action began. Later renders compare it with their own
   * to tell whether the outcome still applies.
   */
  form: string;
  saveState: SaveState;
  notice: string | null;
  /** What the backend says of single fields. */
  refusals: ServiceError[];
};

/** For what is put right in the form, not repeated. */
class IncompleteFormError extends Error {}

/** A test has its own event, which follows the trigger until the user writes another one. */
function useTestPayload({ eventSource, eventKey }: SetupForm["values"]) {
  // Null means that the user hasn't written one. An emptied field is "" and stays empty, since
  // only null falls back to the sample.
  const [ownPayload, setPayload] = useState<string | null>(null);
  const [firstKey] = splitCommaList(eventKey);
  return { payload: ownPayload ?? buildSampleEventPayload(eventSource, firstKey), setPayload };
}

/** Keeps what an action does to the page from reaching a user who has left. */
function useIsHere() {
  const isHere = useRef(true);
  useEffect(() => {
    // Set again on every mount, because React's Strict Mode runs the cleanup once and then the
    // effect again. With the initial value alone it would stay false there.
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  return isHere;
}

/** Saves the form, tries it out, and makes an automation of it. */
export function useSetupActions(form: SetupForm, context: SetupContext, tags: SetupTags) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { sessionId, session, written: values } = form;
  const { isEditing, hasDrafts } = context;
  const { editingAutomationId = "", serverDraftId } = session;
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  const factoryContext = useFactoryContext();
  const { data: factories } = useFactories({ enabled: context.showFactorySelect });
  const webhook = useCustomWebhook();
  const { payload, setPayload } = useTestPayload(values);
  const { serverDraft, isMissing, keep } = useServerDraft(serverDraftId);
  const [isRunning, setIsRunning] = useState(false);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const isHere = useIsHere();

  const isEvent = values.triggerKind === "event";
  // Blocks saving and, outside of editing, testing. Other triggers need no key, so an empty one
  // doesn't matter to them.
  const isEventKeyMissing = isEvent && splitCommaList(values.eventKey).length === 0;
  const formKey = buildFormKey(values);
  // A session that was never saved is compared with its untouched form, so a form just opened
  // doesn't count as changed.
  const { savedDraftRequestKey = buildUntouchedFormKey(session) } = session;
  const hasUnsavedChanges = savedDraftRequestKey !== formKey;
  const name = getAutomationName(values);
  const [firstPlugin] = getPluginsToSend(values);
  // Runs belong to an automation, not to a draft. A draft has one only when the server has
  // reported a materializedAutomationId; until then the id is "".
  const testedId = isEditing ? editingAutomationId : (session.materializedAutomationId ?? "");
  const { data: runPage } = useAutomationRuns(testedId, { limit: RUN_LIMIT });

  const invalidate = (...keys: QueryKey[]) =>
    Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

  const note = (facts: Parameters<typeof patchAutomationFormSession>[1]) =>
    patchAutomationFormSession(sessionId, facts);

  /** One at a time: what the first one has made must be known before the next begins. */
  async function run(
    failureKey: I18nKey,
    action: () => Promise<void>,
    { isSaving = true } = {},
  ): Promise<void> {
    if (isRunning) return;
    // Stores the outcome under the form key of the render that started the action. If the user
    // types meanwhile, the outcome is still shown while the action runs and disappears when it
    // ends.
    const end = (saveState: SaveState, notice: string | null = null, error?: unknown) => {
      // The draft body is passed along so that the errors of the backend can be matched to fields,
      // whichever action failed.
      const refusals = error
        ? readServiceErrors(getApiErrorBody(error), buildDraftBody(context))
        : [];
      setOutcome({ form: formKey, saveState: isSaving ? saveState : "idle", notice, refusals });
    };
    setIsRunning(true);
    // Replaces the previous outcome, so an old notice or field error doesn't stand beside the new
    // attempt.
    end("saving");
    try {
      await action();
      end("saved");
    } catch (error) {
      // A form stopped by its own checks is no failed save: it ends as "idle", but its text still
      // becomes the notice and a toast.
      const isIncomplete = error instanceof IncompleteFormError;
      // Refused: nothing was made. An attempt before it may still have made something.
      const isRefused = isIncomplete || (getHttpStatus(error) ?? 500) < 500;
      // A 422 is below 500 and counts as refused, so the mark set by this attempt is removed. A
      // 503, or a lost connection without a status, counts as 500 and keeps it. The session is the
      // one from before the attempt, so a mark left by an earlier attempt survives either way.
      if (isRefused && !session.unansweredSince) note({ unansweredSince: undefined });
      const text = getRequestErrorMessage(error, t(failureKey));
      end(isIncomplete ? "idle" : "error", text, error);
      displayErrorToast(text);
    }
    // Reached after success and failure alike. Errors end in the catch above, which is why callers
    // may drop the promise.
    setIsRunning(false);
  }

  function assertComplete(): void {
    // Throws instead of returning the key, so that the action stops before its first request and
    // run shows the message.
    const missing = findMissingValue(context);
    if (missing) throw new IncompleteFormError(t(missing));
  }

  /** The script as it stands in the form; null while its archive lies on the server already. */
  async function buildArchive() {
    if (values.kind !== "custom") return null;
    // Checked before the existing archive is considered, as its setup script path can be wrong
    // too.
    if (!isSetupScriptReachable(context)) {
      throw new IncompleteFormError(t(I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT_PATH_REQUIRED));
    }
    if (context.usesExistingBundle) return null;
    // The mode makes the setup script executable once unpacked. The code file gets no mode of its
    // own.
    return createTarGz([
      { name: CUSTOM_CODE_FILE_NAME, content: values.customCode },
      { name: values.setupScriptPath.trim(), content: values.setupScript, mode: 0o755 },
    ]);
  }

  async function buildRequest(
    buildBody: (tarballPath?: string) => Record<string, unknown>,
  ): Promise<SetupRequest> {
    // A blank source is refused only while the custom webhook form is enabled. Otherwise the
    // request below falls back to DEFAULT_EVENT_SOURCE.
    const source = values.eventSource.trim();
    if (isEvent && webhook.form.isEnabled && !source) {
      throw new IncompleteFormError(t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SOURCE_REQUIRED));
    }
    const { frequency, timezone } = values;
    // Concerns one-time schedules only; the date is judged in the chosen time zone, which the
    // message names as well.
    if (!isEvent && frequency === "once" && !isWithinYear(normalizeDateTime(values), timezone)) {
      throw new IncompleteFormError(t(I18nKey.AUTOMATION_SETUP$ONCE_OUT_OF_REACH, { timezone }));
    }
    // Kept with the form: a reload ends the waiting, but not what was asked for.
    const { unansweredSince, unansweredAs } = session;
    if (!isEditing && !unansweredSince) {
      // Only the trigger is taken from this body, so the placeholder path will do and no archive
      // has to exist yet.
      const { trigger } = buildBody(DRAFT_TARBALL_PLACEHOLDER_PATH);
      // Noted before anything is sent, together with the name and trigger asked for. If no answer
      // arrives, the next attempt can say since when and for what it has been waiting.
      note({ unansweredSince: new Date().toISOString(), unansweredAs: { name, trigger } });
    }
    // The lost values come from the session as it was before the note above. A first attempt
    // therefore sends lostSince null, and a retry after an unanswered one sends the time of that
    // earlier attempt.
    return {
      name,
      webhook: isEvent ? webhook.buildRequest(source || DEFAULT_EVENT_SOURCE) : null,
      onWebhook: (registered) => webhook.note(source, registered),
      archive: isEditing ? null : await buildArchive(),
      // Called without a path, it uses the archive that the session already knows, if there is
      // one.
      buildBody: (path = session.existingCustomTarballPath) => buildBody(path),
      lostSince: unansweredSince ? Date.parse(unansweredSince) : null,
      ...(unansweredAs && { lostAs: unansweredAs }),
    };
  }

  // Has to run after each answer that carries a draft: it updates the cache and the session
  // together.
  function remember(draft: AutomationDraft): void {
    keep(draft);
    // Of the remaining fields only savedAt and savedContent are used below, so the rest of the
    // converted draft doesn't overwrite the session.
    const { serverDraftId: id, materializedAutomationId, ...saved } = draftToFormSession(draft);
    // formKey is that of the form when the action began. Changes typed during the request thus
    // still count as unsaved. The answer has arrived, so the waiting mark goes.
    note({
      serverDraftId: id,
      materializedAutomationId,
      savedAt: saved.savedAt,
      savedContent: saved.savedContent,
      savedDraftRequestKey: formKey,
      unansweredSince: undefined,
    });
  }

  /** Null where the backend keeps no drafts: then the form alone remembers. */
  async function saveServerDraft(): Promise<AutomationDraft | null> {
    if (!hasDrafts) return null;
    const request = await buildRequest((path) => buildDraftBody(context, path));
    const endpoint = resolveDraftEndpoint(values.kind, firstPlugin?.source);
    // serverDraftId is undefined for a first save. Later saves pass the id that remember has
    // noted.
    const draft = await connect(active, AutomationSetupService).saveDraft(
      serverDraftId,
      endpoint,
      request,
    );
    if (!draft) return null;
    remember(draft);
    void invalidate(AUTOMATION_DRAFTS_QUERY_KEY);
    // Only a page form that got a new draft id changes the address, and only while the user is
    // still on it. Replacing the entry keeps the address without a draft out of the history.
    if (isPageForm(sessionId) && draft.id !== serverDraftId && isHere.current) {
      const address = withFactoryParam(automationDraftPath(draft.id), factoryContext);
      void navigate(address, { replace: true });
    }
    // Comes after remember, so if this fails the draft id is already noted and the next attempt
    // uses it.
    await tags.setDraft(draft);
    return draft;
  }

  const saveDraft = () =>
    run(I18nKey.AUTOMATION_SETUP$SAVE_FAILED, async () => {
      // A server draft needs no toast, as the save state shows it. Without one, the form is marked
      // as saved in the session alone.
      if (await saveServerDraft()) return;
      note({ savedDraftRequestKey: formKey, unansweredSince: undefined });
      displaySuccessToast(t(I18nKey.AUTOMATION_SETUP$DRAFT_SAVED));
    });

  /** All that can be done where nothing can be tried. */
  async function validateOnly(): Promise<void> {
    const { valid, errors } = await connect(active, AutomationService).validateDraft({
      endpoint: resolveDraftEndpoint(values.kind, firstPlugin?.source),
      draft: buildDraftBody(context, DRAFT_TARBALL_PLACEHOLDER_PATH),
    });
    // Thrown as incomplete, so the message is shown without the state of a failed save. Only the
    // first error is named.
    if (!valid) {
      throw new IncompleteFormError(errors[0]?.message || t(I18nKey.SETUP$SUBMIT_FAILED));
    }
    displaySuccessToast(t(I18nKey.AUTOMATION_SETUP$READY_TO_TEST));
  }

  const testDraft = () =>
    run(I18nKey.AUTOMATIONS$RUN_NOW_ERROR, async () => {
      assertComplete();
      // Undefined means that the trigger takes no event, null that the payload couldn't be parsed.
      // Only null stops the test.
      const eventPayload = isEvent ? parseEventPayload(payload) : undefined;
      if (eventPayload === null) {
        throw new IncompleteFormError(t(I18nKey.AUTOMATION_SETUP$TEST_EVENT_PAYLOAD_INVALID));
      }
      // Dispatching names the draft by id and sends no form values, so the form has to be saved
      // first.
      const draft = await saveServerDraft();
      if (!draft) return validateOnly();
      if (!draft.dispatchable) {
        throw new IncompleteFormError(
          draft.validationErrors?.[0]?.message || t(I18nKey.SETUP$SUBMIT_FAILED),
        );
      }
      const service = connect(active, AutomationService);
      await service.dispatchServerDraft(draft.id, { eventPayload });
      // Read again because the runs are looked up by materializedAutomationId, which the copy from
      // before the dispatch may lack.
      const tested = await service.getServerDraft(draft.id);
      remember(tested);
      void invalidate([...AUTOMATION_RUNS_QUERY_KEY, tested.materializedAutomationId]);
      void invalidate(AUTOMATIONS_QUERY_KEY);
    });

  const testExisting = () =>
    run(
      I18nKey.AUTOMATIONS$RUN_NOW_ERROR,
      async () => {
        // Runs the automation as the server has it; changes in the form are not sent. That is why
        // isSaving is off below and the toolbar reports no save.
        await connect(active, AutomationService).dispatchAutomation(editingAutomationId);
        void invalidate([...AUTOMATION_RUNS_QUERY_KEY, editingAutomationId]);
      },
      { isSaving: false },
    );

  /** Nobody is to make it a second time. */
  function finish(): void {
    clearAutomationFormSession(sessionId);
    // Failing to clear the tags is ignored, since the automation exists by then.
    void tags.clear().catch(() => {});
  }

  const create = () =>
    run(I18nKey.SETUP$SUBMIT_FAILED, async () => {
      assertComplete();
      // A missing path passes through two defaults: buildRequest tries existingCustomTarballPath,
      // and if that is undefined too, the placeholder is used here.
      const request = await buildRequest((path = DRAFT_TARBALL_PLACEHOLDER_PATH) =>
        values.kind === "custom"
          ? buildCustomBody(context, path, true)
          : buildPresetBody(context, true),
      );
      const target = resolveDraftKind(values.kind, firstPlugin?.source);
      const service = connect(active, AutomationSetupService);
      const { id } = await service.createFromSetup(target, request, serverDraftId);
      const factoryId = context.showFactorySelect ? values.factoryId.trim() : "";
      void invalidate(AUTOMATIONS_QUERY_KEY, FACTORIES_QUERY_KEY);
      // While the user is here, storing the path is enough: the effect below navigates and calls
      // finish, after a secret has been read. Otherwise nobody would see the page change, so a
      // toast reports the result and the form is cleared at once.
      if (isHere.current) {
        // Its page says that it is there. A message would lie over that page's buttons.
        setCreatedPath(withFactoryParam(automationDetailPath(id), factoryId));
        return;
      }
      // Undefined while the factories aren't loaded or the id isn't among them; the message then
      // names no factory.
      const factory = factories?.find((known) => known.id === factoryId)?.name;
      displaySuccessToast(
        factory
          ? t(I18nKey.AUTOMATION_SETUP$CREATED_IN_FACTORY, { factory })
          : t(I18nKey.AUTOMATION_SETUP$CREATED),
      );
      finish();
      // The user may have come back to it meanwhile.
      void invalidate(AUTOMATION_FORM_QUERY_KEY);
    });

  const update = () =>
    run(I18nKey.AUTOMATIONS$EDIT_ERROR, async () => {
      assertComplete();
      // The path argument is ignored, as buildRequest creates no archive while editing.
      const request = await buildRequest(() => buildUpdateBody(context));
      const service = connect(active, AutomationSetupService);
      const saved = await service.updateFromSetup(editingAutomationId, request);
      const { existingRepositories, savedAt, savedContent } = automationToSetupFormState(saved);
      // The server's answer becomes the new saved state, but the key is that of the form as sent,
      // so later typing still counts as unsaved.
      note({ existingRepositories, savedAt, savedContent, savedDraftRequestKey: formKey });
      void invalidate(AUTOMATIONS_QUERY_KEY, [...AUTOMATION_DETAIL_QUERY_KEY, editingAutomationId]);
    });

  /** Where the new automation is, once all has been read that is shown only here. */
  const [createdPath, setCreatedPath] = useState<string | null>(null);
  const secretToRead = webhook.registration?.webhook_secret;
  const [readSecret, setReadSecret] = useState<string>();
  // Compared by value, not with a flag: a different secret registered later opens again, although
  // an earlier one was closed.
  const isSecretOpen = secretToRead !== undefined && secretToRead !== readSecret;
  // An effect event sees the session and tags of the latest render without being a dependency, so
  // the effect below doesn't run again when they change.
  const goOn = useEffectEvent((path: string) => {
    // The way back leads past the form: it would be empty, and make a second one.
    void navigate(path, { replace: true });
    finish();
  });
  useEffect(() => {
    // Both conditions are needed. Leaving while the secret is open would take it away unread, and
    // closing a secret after a mere draft save must not navigate.
    if (createdPath && !isSecretOpen) goOn(createdPath);
  }, [createdPath, isSecretOpen]);

  // Blocks saving when an existing plugin spec has a configuration that can't be edited here or
  // doesn't parse. Without such a spec it is false.
  const isPluginConfigBroken =
    context.existingPluginSpec !== undefined &&
    (!context.pluginConfigEditable || parsePluginConfig(values.pluginConfig) === null);

  /** What keeps it from being tried out, beyond a moment. */
  function getTestObstacle(): I18nKey | null {
    // An existing automation is tested as it is stored, so neither a draft nor the event key in
    // the form matters.
    if (isEditing) return null;
    if (isEventKeyMissing) return I18nKey.AUTOMATION_SETUP$MULTIPLE_EVENTS_HINT;
    // Both parts count: a loaded draft with newer changes in the form would not be what the user
    // sees. Backends without drafts skip this, as testing only validates there.
    const isSaved = serverDraft !== undefined && !hasUnsavedChanges;
    return isSaved || !hasDrafts ? null : I18nKey.AUTOMATION_SETUP$TEST_NEEDS_DRAFT;
  }

  // An outcome is dropped once the form differs from the one it was about, and applies again if
  // the user undoes the change.
  const current = isRunning || outcome?.form === formKey ? outcome : null;
  // isBusy stays true after creation until the page is left, so the buttons can't create a second
  // automation while the secret is shown.
  return {
    saveState: current?.saveState ?? "idle",
    notice: current?.notice ?? null,
    isBusy: isRunning || createdPath !== null,
    hasUnsavedChanges,
    canSave: !isEventKeyMissing && !isPluginConfigBroken,
    testObstacle: getTestObstacle(),
    // What the last action was refused for comes first, then the validation errors stored with the
    // draft.
    getError: (field: string) =>
      current?.refusals.find(({ path }) => path === field)?.message ??
      serverDraft?.validationErrors?.find((error) => error.field === field)?.message,
    serverDraft,
    isDraftMissing: isMissing,
    runs: runPage?.runs ?? [],
    webhook,
    secret: isSecretOpen ? webhook.registration : null,
    // Marks the secret as read; if an automation has just been created, this also lets the effect
    // above leave the page.
    closeSecret: () => setReadSecret(secretToRead),
    payload,
    setPayload,
    saveDraft,
    test: isEditing ? testExisting : testDraft,
    create,
    update,
    /** Without what isn't saved. */
    close: async () => {
      // Navigation is awaited before the form is discarded, so if it fails, what was typed is
      // still there.
      await navigate(withFactoryParam(automationDetailPath(editingAutomationId), factoryContext));
      discardAutomationForm(sessionId);
    },
  };
}

/**
 * Derived from the hook, so the components that take the actions follow any change to the returned
 * object.
 */
export type SetupActions = ReturnType<typeof useSetupActions>;
