/*
 * Shows one registered backend as a list item and works out from its health and its agent session
 * what the user may do with it. The health given by the parent is combined with the trouble that
 * useDravSession reports, and the outcome decides the dot, the status text, the error detail and
 * whether the main area is a button. A click on that button selects the backend, or leads to the
 * management of agents if the session is in trouble. Logging in again, editing and removing are
 * separate buttons beside it, each shown under its own conditions. The row changes nothing itself:
 * it calls back to its parent.
 */
import { Pencil, RefreshCw, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  isCloudBackendLoggedOutHealthError,
  isInvalidBackendApiKeyHealthError,
} from "#/api/backend-registry/health-errors.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import type { BackendHealthStatus } from "#/hooks/backends/use-backends-health.ts";
import { useDravSession } from "#/hooks/drav/use-drav-session.ts";
import { useBackendVersion } from "#/hooks/backends/use-backend-version.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { BackendStatusDot } from "./backend-status-dot.tsx";
import { DeviceFlowAuth } from "./device-flow-auth.tsx";
import { getBackendStatusLabel } from "./get-backend-status-label.ts";

const PILL_CLASS = "shrink-0 rounded-full border border-border px-2 py-0.5 text-xs text-muted";
const ACTION_CLASS = cn(formControlMutedIconButtonClassName, "size-8 rounded-md");

/**
 * A component of its own so that the version hook runs only where the row renders it, which is
 * when health is known and not disabled.
 */
function BackendVersion({ backend }: { backend: Backend }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const version = useBackendVersion(backend);
  // No empty pill is drawn while there is no version to show.
  if (!version) return null;
  return (
    <span data-testid={`manage-backends-version-${backend.name}`} className={PILL_CLASS}>
      {t(I18nKey.BACKEND$VERSION_LABEL, { version })}
    </span>
  );
}

/**
 * The session is looked at first, so a backend with a dravSessionId gets the agents' badge
 * whatever its kind says.
 */
function getKindKey({ kind, dravSessionId }: Backend): I18nKey {
  if (dravSessionId) return I18nKey.DO_AGENTS$BADGE;
  return kind === "cloud" ? I18nKey.BACKEND$KIND_CLOUD : I18nKey.BACKEND$KIND_LOCAL;
}

type BackendRowProps = {
  backend: Backend;
  isActive: boolean;
  /**
   * Undefined while there is no health entry; the row then shows no version and, unless the
   * session is in trouble, no status line.
   */
  health: BackendHealthStatus | undefined;
  /** The organisations that its key leads to. */
  orgLabel: string | null;
  /**
   * Called from the main area when the row is selectable and its session has no trouble.
   */
  onSelect: () => void;
  onEdit: () => void;
  /** Absent where the backend has to stay. */
  onRemove: (() => void) | undefined;
  /**
   * Takes the click in place of onSelect when the session is in trouble, since working with the
   * backend would not succeed then.
   */
  onManageAgents: () => void;
  /** Gets a new key for a cloud. Absent where none is used. */
  onLogin: ((apiKey: string) => void) | undefined;
};

/** A registered backend: how it is, and what the user can do about it. */
export function BackendRow({
  backend,
  isActive,
  health,
  orgLabel,
  onSelect,
  onEdit,
  onRemove,
  onManageAgents,
  onLogin,
}: BackendRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, host, kind, dravSessionId } = backend;
  // The default covers both a missing health entry and one without an error, so the checks below
  // deal with null and never with undefined.
  const { lastError = null } = health ?? {};
  // Those that nobody works with may sleep, and are left alone.
  const { trouble } = useDravSession(dravSessionId, { enabled: health?.isConnected === false });
  // This kind of trouble has its own label and its own call to sign in, and hides the error
  // detail.
  const isSignedOut = trouble === "signed-out";
  // The provider may know before the next look at the backend.
  const isConnected = trouble ? false : health?.isConnected;
  // Outranks the connection: with a wrong key the dot is red and the row can't be selected, even
  // for an agent that could otherwise be woken.
  const hasWrongKey = isInvalidBackendApiKeyHealthError(lastError);
  // Only for clouds, where a device login can fetch a new key. It brings up the login button,
  // provided that onLogin was given, and hides the error detail.
  const isLoggedOut = kind === "cloud" && isCloudBackendLoggedOutHealthError(lastError);
  // Compared with false on purpose: null or undefined means that no answer is known, which is not
  // a failure and must not turn the text red.
  const isFailing = isConnected === false;
  // A managed agent may sleep, and wakes when it is opened.
  const isSelectable = (isConnected === true || Boolean(dravSessionId)) && !hasWrongKey;
  // With a locked cloud host, neither the edit nor the remove button is drawn, whatever callbacks
  // the parent passes.
  const isLocked = getLockedCloudHost() !== null;

  // Being signed out is known from the session and not from the health, so it is handled before
  // the shared label function. That function gets null where the connection is undefined, and
  // false as soon as there is trouble.
  const statusLabel = isSignedOut
    ? t(I18nKey.BACKEND$LOGGED_OUT)
    : getBackendStatusLabel(t, backend, { isConnected: isConnected ?? null, lastError });
  // A session that is gone explains more than the last health error and replaces it. If the label
  // were "Disconnected" and the error "Disconnected. Timed out", the detail would read "Timed
  // out"; the full text stays in the tooltip.
  const failure = trouble === "gone" ? t(I18nKey.DO_AGENTS$ERROR_SESSION_GONE) : lastError;
  // Some errors begin with what the label says already.
  const detail = failure?.replace(`${statusLabel}. `, "");

  // A row that can't be selected becomes a plain div, without type or click handler, so the
  // keyboard doesn't stop at a control that does nothing.
  const Main = isSelectable ? "button" : "div";
  return (
    <li
      data-testid={`manage-backends-row-${name}`}
      aria-current={isActive || undefined}
      className="hover:bg-interactive-hover-low aria-current:bg-surface-raised flex items-center gap-1 rounded-lg pe-2"
    >
      <Main
        {...(isSelectable && { type: "button", onClick: trouble ? onManageAgents : onSelect })}
        className="flex min-w-0 flex-1 items-start gap-3 rounded-lg p-3 text-start text-sm focus-visible:-outline-offset-2"
      >
        <BackendStatusDot isConnected={hasWrongKey ? false : isConnected} className="mt-1.5" />
        <span className="flex min-w-0 flex-1 flex-col gap-0.5">
          <span className="flex min-w-0 items-center gap-2">
            <span className="text-contrast truncate" title={name}>
              {name}
            </span>
            {health && !health.disabled && <BackendVersion backend={backend} />}
            <span className={cn(PILL_CLASS, "ms-auto")}>{t(getKindKey(backend))}</span>
          </span>
          {orgLabel && (
            <span data-testid={`manage-backends-org-${name}`} className="text-muted text-xs">
              {orgLabel}
            </span>
          )}
          <span className="text-muted truncate text-xs" title={dravSessionId ? undefined : host}>
            {dravSessionId ? t(I18nKey.DO_AGENTS$HOSTED_SESSION) : host}
          </span>
          {isConnected !== undefined && (
            <span
              data-testid={`manage-backends-status-${name}`}
              className={cn(
                "text-muted text-xs",
                isConnected && "text-status-success",
                isFailing && "text-status-error",
              )}
            >
              {statusLabel}
            </span>
          )}
          {isFailing && detail && !hasWrongKey && !isLoggedOut && !isSignedOut && (
            <span
              data-testid={`manage-backends-status-detail-${name}`}
              title={failure ?? undefined}
              className="text-status-error text-xs wrap-anywhere"
            >
              {detail}
            </span>
          )}
          {trouble && (
            <span className="text-contrast text-xs underline underline-offset-2">
              {t(isSignedOut ? I18nKey.BACKEND$DIGITALOCEAN_SIGN_IN : I18nKey.DO_AGENTS$MANAGE)}
            </span>
          )}
        </span>
      </Main>
      {isLoggedOut && onLogin && (
        <DeviceFlowAuth
          host={host}
          onSuccess={onLogin}
          testIdRoot={`manage-backends-login-${id}`}
          idleButtonLabel={t(I18nKey.BACKEND$LOG_BACK_IN)}
          idleButtonContent={<RefreshCw className="size-4" aria-hidden />}
          buttonVariant="unstyled"
          buttonClassName={ACTION_CLASS}
          className="w-auto"
          statusDisplay="modal"
          analyticsSource="manage_backends_modal"
        />
      )}
      {!isLocked && !dravSessionId && (
        <button
          type="button"
          data-testid={`manage-backends-edit-${name}`}
          aria-label={t(I18nKey.MCP$EDIT_SERVER_ARIA, { name })}
          title={t(I18nKey.BACKEND$EDIT)}
          onClick={onEdit}
          className={ACTION_CLASS}
        >
          <Pencil className="size-4" aria-hidden />
        </button>
      )}
      {!isLocked && onRemove && (
        <button
          type="button"
          data-testid={`manage-backends-remove-${name}`}
          aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name })}
          title={t(I18nKey.BACKEND$REMOVE)}
          onClick={onRemove}
          className={ACTION_CLASS}
        >
          <Trash2 className="size-4" aria-hidden />
        </button>
      )}
    </li>
  );
}
