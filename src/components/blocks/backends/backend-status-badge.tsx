/*
 * Shows the connection, kind and version of one stored backend in a line, and below it an alert
 * once its health checks are disabled. Health and version come from hooks that are given the
 * stored backend, so edits in a surrounding form don't affect them until they are saved.
 */
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useBackendVersion } from "#/hooks/backends/use-backend-version.ts";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { BackendStatusDot } from "./backend-status-dot.tsx";
import { getBackendStatusLabel } from "./get-backend-status-label.ts";

/** How a stored backend is, whatever the user types in a form meanwhile. */
export function BackendStatusBadge({
  backend,
  testIdRoot,
}: {
  backend: Backend;
  /**
   * Start of the test ids, so that a form can pass its own and have the badge's parts found under
   * the same root.
   */
  testIdRoot: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The hook takes a list and answers by id, so a single backend is wrapped and then picked out.
  // The entry may be undefined, hence the optional access below.
  const health = useBackendsHealth([backend])[backend.id];
  // Asks for the version while there is no health entry yet, as !undefined is true, and stops
  // asking once the checks are disabled.
  const version = useBackendVersion(backend, { isEnabled: !health?.disabled });
  const isCloud = backend.kind === "cloud";
  return (
    <>
      <div
        data-testid={`${testIdRoot}-status`}
        className="text-muted flex flex-wrap items-center gap-2 text-xs"
      >
        <BackendStatusDot isConnected={health?.isConnected} />
        <span data-testid={`${testIdRoot}-status-label`}>
          {getBackendStatusLabel(t, backend, health)}
        </span>
        <span aria-hidden>·</span>
        <span>{t(isCloud ? I18nKey.BACKEND$KIND_CLOUD : I18nKey.BACKEND$KIND_LOCAL)}</span>
        {version && (
          <span data-testid={`${testIdRoot}-version`}>
            {t(I18nKey.BACKEND$VERSION_LABEL, { version })}
          </span>
        )}
      </div>
      {health?.disabled && (
        <ErrorAlert testId={`${testIdRoot}-status-error`}>
          <p className="font-medium">{t(I18nKey.BACKEND$HEALTH_FAILED_TITLE)}</p>
          <p>{t(I18nKey.BACKEND$HEALTH_FAILED_DETAIL, { count: health.consecutiveFailures })}</p>
          {health.lastError && (
            <p data-testid={`${testIdRoot}-status-error-message`}>{health.lastError}</p>
          )}
        </ErrorAlert>
      )}
    </>
  );
}
