/*
 * Draws the form for a backend that the user enters by hand; useBackendForm holds the values and
 * does the work. Submitting trims the fields, tests the connection and, if that succeeds, hands
 * the backend to onConnected. Nothing is stored here, and a failed test leaves the fields as they
 * are and shows the error above the button.
 */
import { useTranslation } from "react-i18next";
import type { BackendFormPayload } from "#/api/backend-health/test-backend-connection.ts";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { OnBackendConnected } from "./on-backend-connected.ts";
import { useBackendForm } from "./use-backend-form.ts";

type ManualConnectionColumnProps = {
  onConnected: OnBackendConnected;
  testIdRoot: string;
  /** What the fields hold at first. */
  initialBackend?: Partial<BackendFormPayload>;
  /**
   * Asks for a key even for a local backend. Without it, a local one can be submitted with a blank
   * key, while a cloud one still needs a key.
   */
  requireApiKey?: boolean;
  submitLabel: string;
  submittingLabel: string;
  /**
   * Falls back to the root with "-submit" after it, so a root of "add" gives "add-submit".
   */
  submitTestId?: string;
  /**
   * Wins over the toggle and over what the host suggests, so a toggle shown beside it could not
   * change the kind.
   */
  fixedKind?: BackendKind;
  /**
   * Hides the toggle and nothing more. The kind then comes from fixedKind, the initial backend or,
   * failing both, the host.
   */
  showKindSelector?: boolean;
};

/** Connects to a backend of the user's own, by its address and key. */
export function ManualConnectionColumn({
  onConnected,
  testIdRoot,
  initialBackend,
  requireApiKey,
  submitLabel,
  submittingLabel,
  submitTestId = `${testIdRoot}-submit`,
  fixedKind,
  showKindSelector = true,
}: ManualConnectionColumnProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The name and host are taken from initialBackend on the first render alone. Its key is tied to
  // its host: once the user enters another host, the key field goes blank unless they typed a key
  // themselves.
  const form = useBackendForm({
    initialBackend,
    requireApiKey,
    fixedKind,
    // Not called if the user edits a field or leaves while the test runs, since that aborts the
    // attempt. The test's result is passed along, so the receiver need not test again.
    onSuccess: (backend, result) => onConnected(backend, "manual", result),
  });
  return (
    <form
      data-testid={`${testIdRoot}-form`}
      onSubmit={(event) => void form.handleSubmit(event)}
      className="flex w-full min-w-0 flex-col gap-4"
    >
      <SettingsInput
        testId={`${testIdRoot}-name`}
        name={`${testIdRoot}-name`}
        label={t(I18nKey.BACKEND$NAME_LABEL)}
        hint={t(I18nKey.BACKEND$NAME_HELPER)}
        placeholder="e.g. My Server"
        value={form.name}
        onChange={form.setName}
      />
      <SettingsInput
        testId={`${testIdRoot}-host`}
        name={`${testIdRoot}-host`}
        label={t(I18nKey.BACKEND$HOST_LABEL)}
        hint={t(I18nKey.BACKEND$HOST_HELPER)}
        placeholder="http://localhost:8000"
        value={form.host}
        onChange={form.setHost}
      />
      {showKindSelector && (
        <div className="flex flex-col gap-2.5">
          <span className="text-sm">{t(I18nKey.BACKEND$KIND_LABEL)}</span>
          <SegmentedToggle
            testId={`${testIdRoot}-kind`}
            ariaLabel={t(I18nKey.BACKEND$KIND_LABEL)}
            equalWidth
            value={form.kind}
            onChange={form.setKind}
            options={[
              { value: "local", label: t(I18nKey.BACKEND$KIND_LOCAL) },
              { value: "cloud", label: t(I18nKey.BACKEND$KIND_CLOUD) },
            ]}
          />
        </div>
      )}
      <SettingsInput
        testId={`${testIdRoot}-api-key`}
        name={`${testIdRoot}-api-key`}
        type="password"
        autoComplete="new-password"
        label={t(I18nKey.BACKEND$KEY_LABEL)}
        placeholder="sk-••••••••••"
        value={form.apiKey}
        onChange={form.setApiKey}
      />
      {form.connectionError && (
        <ErrorAlert testId={`${testIdRoot}-error`}>{form.connectionError}</ErrorAlert>
      )}
      <BrandButton
        testId={submitTestId}
        type="submit"
        variant="secondary"
        className="w-full"
        isDisabled={!form.canSubmit || form.isSubmitting}
      >
        {form.isSubmitting ? submittingLabel : submitLabel}
      </BrandButton>
    </form>
  );
}
