/*
 * Draws the fields for name, host and key, and hands their values, the submission and the
 * connection error over to useBackendForm. The component itself only remembers which fields the
 * user has visited, so that complaints about them don't appear too early. When a submission
 * succeeds, the tested result goes into the registry, as an update or as a new entry depending on
 * the mode, and onSubmitted follows. A failed test leaves the form open with its error under the
 * fields. In edit mode a badge also shows how the stored backend is doing, which is independent of
 * what is being typed.
 */
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import type { BackendFormPayload } from "#/api/backend-health/test-backend-connection.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { DEFAULT_VELQUIN_CLOUD_HOST } from "#/constants/product-url.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isValidHostUrl } from "#/utils/backends/backend-host.ts";
import { BackendStatusBadge } from "./backend-status-badge.tsx";
import { useBackendForm } from "./use-backend-form.ts";

/**
 * What custom actions get to draw themselves with. They are rendered inside the form element, so a
 * button of type "submit" there starts the same submission as the built-in one.
 */
type FormActions = { canSubmit: boolean; isSubmitting: boolean; testIdRoot: string };

type BackendFormProps = (
  | { mode: "add"; /** What the fields hold at first. */ backend?: Partial<BackendFormPayload> }
  | { mode: "edit"; backend: Backend }
) & {
  /** The form is over: the backend was saved, or the user has cancelled. */
  onSubmitted?: () => void;
  /** Takes the place of "Cancel" and "Save". */
  renderActions?: (actions: FormActions) => ReactNode;
  /**
   * Start of the test ids and field names in this form. Without it they begin with "add-backend"
   * or "edit-backend", after the mode.
   */
  testIdRoot?: string;
  /**
   * Disables the host field alone; name and key can still be changed.
   */
  hostReadOnly?: boolean;
  requireApiKey?: boolean;
  /** Takes the place of the test and of saving. The signal tells that the user has withdrawn. */
  onSubmitOverride?: (backend: BackendFormPayload, signal: AbortSignal) => Promise<void>;
};

/** Adds a backend by hand, or changes one. It is tested before it is saved. */
export function BackendForm(props: BackendFormProps) {
  const { mode, backend, onSubmitted, renderActions, hostReadOnly, requireApiKey } = props;
  const { testIdRoot = `${mode}-backend`, onSubmitOverride } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { addBackend, updateBackend } = useActiveBackendContext();
  // A field counts as touched once it has lost focus, or once Enter was pressed on a form that
  // can't be submitted yet. It never goes back to false while the form is mounted.
  const [touched, setTouched] = useState({ name: false, host: false });

  const form = useBackendForm({
    initialBackend: backend,
    requireApiKey,
    fixedKind: mode === "edit" ? backend.kind : undefined,
    onSubmitOverride,
    // Receives the backend as it was tested, which may differ from the raw text in the fields,
    // such as a host typed with a trailing slash.
    onSuccess(tested) {
      // Checking the mode on props is what narrows props.backend to a full Backend with an id; in
      // "add" mode it may be partial or absent.
      if (props.mode === "edit") updateBackend(props.backend.id, tested);
      else addBackend(tested);
      // Comes after the registry call, because the owner may close the form in response.
      onSubmitted?.();
    },
  });
  const { name, host, isSubmitting } = form;
  // False while a submission runs, even if the fields are fine, so that the button can't start a
  // second one.
  const canSubmit = form.canSubmit && !isSubmitting;

  /** Browsers submit nothing while the button for it is disabled, and the user would not hear why. */
  function explainEnter({ key }: KeyboardEvent) {
    // On an empty form, Enter marks both fields, and both "required" messages show up. It asks
    // form.canSubmit and not canSubmit, so pressing Enter during a running submission marks
    // nothing.
    if (key === "Enter" && !form.canSubmit) setTouched({ name: true, host: true });
  }

  // The order matters: an untouched field has no error, a blank one is "required", and only other
  // text is checked as a URL. Two spaces therefore give the "required" message and not the
  // "invalid" one.
  function findHostError(): string | null {
    if (!touched.host) return null;
    if (!host.trim()) return t(I18nKey.BACKEND$HOST_REQUIRED);
    return isValidHostUrl(host) ? null : t(I18nKey.BACKEND$HOST_INVALID);
  }

  return (
    <form
      data-testid={`${testIdRoot}-form`}
      onSubmit={(event) => void form.handleSubmit(event)}
      onKeyDown={explainEnter}
      className="flex w-full min-w-0 flex-col gap-6"
    >
      <div data-testid={`${testIdRoot}-configuration-fields`} className="flex flex-col gap-4">
        <SettingsInput
          testId={`${testIdRoot}-name`}
          name={`${testIdRoot}-name`}
          label={t(I18nKey.BACKEND$NAME_LABEL)}
          placeholder="Production"
          showRequiredTag
          value={name}
          onChange={form.setName}
          onBlur={() => setTouched({ ...touched, name: true })}
          error={touched.name && !name.trim() && t(I18nKey.BACKEND$NAME_REQUIRED)}
        />
        <SettingsInput
          testId={`${testIdRoot}-host`}
          name={`${testIdRoot}-host`}
          label={t(I18nKey.BACKEND$HOST_LABEL)}
          placeholder={DEFAULT_VELQUIN_CLOUD_HOST}
          showRequiredTag
          isDisabled={hostReadOnly}
          value={host}
          onChange={form.setHost}
          onBlur={() => setTouched({ ...touched, host: true })}
          error={findHostError()}
        />
        <SettingsInput
          testId={`${testIdRoot}-api-key`}
          name={`${testIdRoot}-api-key`}
          type="password"
          autoComplete="new-password"
          label={t(I18nKey.BACKEND$KEY_LABEL)}
          value={form.apiKey}
          onChange={form.setApiKey}
        />
        {form.connectionError && (
          <ErrorAlert testId={`${testIdRoot}-error`}>{form.connectionError}</ErrorAlert>
        )}
        {mode === "edit" && <BackendStatusBadge backend={backend} testIdRoot={testIdRoot} />}
      </div>
      {renderActions ? (
        renderActions({ canSubmit, isSubmitting, testIdRoot })
      ) : (
        <div className="flex flex-wrap justify-end gap-2">
          <BrandButton
            testId={`${testIdRoot}-cancel`}
            type="button"
            variant="secondary"
            onClick={() => {
              // Withdraws before telling the owner, so that a connection test still under way
              // can't store the backend after the user has cancelled.
              form.withdraw();
              onSubmitted?.();
            }}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId={`${testIdRoot}-submit`}
            type="submit"
            variant="primary"
            isDisabled={!canSubmit}
            aria-busy={isSubmitting}
          >
            {t(I18nKey.BACKEND$SAVE)}
          </BrandButton>
        </div>
      )}
    </form>
  );
}
