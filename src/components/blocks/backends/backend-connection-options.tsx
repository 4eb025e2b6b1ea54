/*
 * Places a manual connection form and a cloud login side by side, or one above the other on narrow
 * screens. Both hand a new backend to the same onConnected, and what happens to it then is up to
 * the caller.
 */
import { useTranslation } from "react-i18next";
import type { BackendFormPayload } from "#/api/backend-health/test-backend-connection.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { CloudLoginColumn } from "./cloud-login-column.tsx";
import { ManualConnectionColumn } from "./manual-connection-column.tsx";
import type { OnBackendConnected } from "./on-backend-connected.ts";

type BackendConnectionOptionsProps = {
  onConnected: OnBackendConnected;
  /**
   * Starts the test ids of both columns. The default gives "add-backend-connection-options" for
   * the frame around them.
   */
  testIdRoot?: string;
  /** What the manual form holds at first. */
  initialManualBackend?: Partial<BackendFormPayload>;
  requireManualApiKey?: boolean;
  /**
   * Where this or the next label is left out, a translated default takes its place. An empty
   * string counts as given and stays empty.
   */
  manualSubmitLabel?: string;
  manualSubmittingLabel?: string;
  manualSubmitTestId?: string;
  analyticsSource?: string;
};

/** The ways to a backend, side by side. It stores nothing. */
export function BackendConnectionOptions({
  onConnected,
  testIdRoot = "add-backend",
  initialManualBackend,
  requireManualApiKey,
  manualSubmitLabel,
  manualSubmittingLabel,
  manualSubmitTestId,
  analyticsSource,
}: BackendConnectionOptionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A locked host takes away the manual form, so the props meant for it have no effect and the
  // cloud login fills the row.
  const lockedHost = getLockedCloudHost();
  return (
    <div
      data-testid={`${testIdRoot}-connection-options`}
      className="flex w-full flex-col gap-8 md:flex-row [&>*]:flex-1"
    >
      {!lockedHost && (
        <ManualConnectionColumn
          onConnected={onConnected}
          testIdRoot={testIdRoot}
          initialBackend={initialManualBackend}
          requireApiKey={requireManualApiKey}
          submitLabel={manualSubmitLabel ?? t(I18nKey.BACKEND$CONNECT)}
          submittingLabel={manualSubmittingLabel ?? t(I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING)}
          submitTestId={manualSubmitTestId}
        />
      )}
      <CloudLoginColumn
        onConnected={onConnected}
        testIdRoot={testIdRoot}
        lockedHost={lockedHost}
        analyticsSource={analyticsSource}
      />
    </div>
  );
}
