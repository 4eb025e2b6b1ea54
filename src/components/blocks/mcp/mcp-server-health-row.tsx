/*
 * Shows how an installed MCP server is doing: a coloured dot, a line of text and the actions that
 * fit its state. The state is read through useMcpServerHealth, while the buttons call the health
 * store, so a click sets nothing in this component and the row changes when the hook reports a new
 * state. Signing in again goes one step further and saves what the test returned through the
 * update mutation. For a stdio server on a cloud backend the row renders nothing.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { TFunction } from "i18next";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useMcpServerHealth } from "#/hooks/mcp/use-mcp-server-health.ts";
import { useUpdateMcpServer } from "#/hooks/mcp/use-update-mcp-server.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type McpHealthState,
  probeMcpServerHealth,
  reauthorizeMcpServerHealth,
} from "#/stores/mcp-health-store.ts";
import { cn } from "#/utils/cn.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import { getMcpServerDisplayName } from "#/utils/extensions/describe-mcp-server.ts";
import { makeMcpTestErrorMessage } from "#/utils/extensions/make-mcp-test-error-message.ts";
import { type InstalledMcpServer, wantsSignIn } from "#/utils/extensions/mcp-config.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";

/**
 * Keyed by the status type itself, so a status added to McpHealthState doesn't compile until it
 * has a colour here. Both strengths of "healthy" share one colour; the label and the hint tell
 * them apart.
 */
const DOT_CLASSES: Record<McpHealthState["status"], string> = {
  unchecked: "bg-muted",
  checking: "animate-pulse bg-info motion-reduce:animate-none",
  healthy: "bg-success",
  failed: "bg-danger",
};

/**
 * Turns a state into the text of the row. There is no default case, so under strict checks a new
 * status is reported here as a path without a return. Only a failure needs the server type, which
 * is passed on for the error message.
 */
function getMcpHealthLabel(
  t: TFunction,
  health: McpHealthState,
  serverType: InstalledMcpServer["type"],
): string {
  switch (health.status) {
    case "unchecked":
      return t(I18nKey.MCP$HEALTH_STATUS_UNCHECKED);
    case "checking":
      return t(I18nKey.MCP$HEALTH_STATUS_CHECKING);
    case "failed":
      return makeMcpTestErrorMessage(t, health.kind, health.error, serverType);
    case "healthy":
      // A verified server also tells how many tools it has: a toolCount of 3 is passed as count 3,
      // from which i18next picks the plural form. The weaker result has no number to show.
      return health.verification === "verified"
        ? t(I18nKey.MCP$HEALTH_STATUS_VERIFIED, { count: health.toolCount })
        : t(I18nKey.MCP$HEALTH_STATUS_CONNECTIVITY_ONLY);
  }
}

/**
 * The server's name goes into aria-description, not into the label, so the button is still named
 * by its visible text and a screen reader can add which server it acts on.
 */
function HealthAction({
  subject,
  testId,
  onClick,
  isDisabled = false,
  children,
}: {
  /** The name of the server: others have the same actions. */
  subject: string;
  testId: string;
  onClick: () => void;
  /**
   * Set by the probe button while a check runs, so a second one can't be started from this row.
   * The sign-in button leaves it unset and can be pressed again during a check.
   */
  isDisabled?: boolean;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      aria-description={subject}
      data-testid={testId}
      disabled={isDisabled}
      onClick={onClick}
      className="hover:text-contrast cursor-pointer underline underline-offset-2 disabled:cursor-default disabled:opacity-50"
    >
      {children}
    </button>
  );
}

type McpServerHealthRowProps = {
  server: InstalledMcpServer;
  /** The one of the catalogue that it was installed from. */
  entry: IntegrationCatalogEntry | undefined;
  /**
   * Called by the button for updating credentials, which appears only when the failure is of the
   * kind "credentials".
   */
  onEdit: () => void;
};

/** Tells whether a server works, and what the user can do about it. */
export function McpServerHealthRow({ server, entry, onEdit }: McpServerHealthRowProps) {
  // The hooks stand above the early return, since React needs the same hooks in the same order on
  // each render, also when the active backend changes.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const health = useMcpServerHealth(server);
  const { mutate: update } = useUpdateMcpServer();
  const isCloud = useActiveBackend().backend.kind === "cloud";
  // A cloud doesn't start programs to test them.
  if (isCloud && server.type === "stdio") return null;

  async function signInAgain() {
    const tested = await reauthorizeMcpServerHealth(server);
    // Nothing is saved when there is no result, when the test wasn't ok, or when it brought no
    // oauth_state. No toast is shown in these cases.
    if (!tested?.response.ok || !tested.response.oauth_state) return;
    // All that the test returned is sent. The serverId comes last in the object, so it wins over
    // one of the same name and points the update at this server.
    update(
      { ...tested, serverId: server.id },
      { onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)) },
    );
  }

  const { id } = server;
  const name = getMcpServerDisplayName(server, entry);
  // Taken from the constant health, so comparing it also narrows health: that is what allows
  // reading verification and kind below.
  const { status } = health;
  const isConnectivityOnly = status === "healthy" && health.verification === "connectivity-only";
  const hasFailed = status === "failed";
  const label = getMcpHealthLabel(t, health, server.type);
  // The link is offered only after a failure, and only if the entry's address passes the check, as
  // it becomes an href. Without an entry the result is undefined and no link is drawn.
  const docsUrl = hasFailed && isWebAddress(entry?.docsUrl) ? entry?.docsUrl : undefined;
  return (
    <div
      data-testid={`mcp-server-health-${id}`}
      // The card around it opens on a click.
      onClick={(event) => event.stopPropagation()}
      className="text-muted flex cursor-auto gap-2 text-xs"
    >
      <span
        aria-hidden
        data-testid="mcp-health-dot"
        data-status={isConnectivityOnly ? "healthy-connectivity" : status}
        className={cn("mt-1 size-2 shrink-0 rounded-full", DOT_CLASSES[status])}
      />
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <p
          role="status"
          data-testid={`mcp-health-label-${id}`}
          title={label}
          className={cn("line-clamp-2 wrap-anywhere", hasFailed && "text-danger")}
        >
          {label}
        </p>
        {isConnectivityOnly && <p>{t(I18nKey.MCP$HEALTH_CONNECTIVITY_ONLY_HINT)}</p>}
        <div className="flex flex-wrap gap-x-3 gap-y-1">
          <HealthAction
            subject={name}
            testId={`mcp-health-probe-${id}`}
            isDisabled={status === "checking"}
            onClick={() => void probeMcpServerHealth(server)}
          >
            {t(hasFailed ? I18nKey.MCP$HEALTH_RETRY : I18nKey.MCP$TEST_BUTTON)}
          </HealthAction>
          {hasFailed && health.kind === "credentials" && (
            <HealthAction
              subject={name}
              testId={`mcp-health-update-credentials-${id}`}
              onClick={onEdit}
            >
              {t(I18nKey.MCP$HEALTH_UPDATE_CREDENTIALS)}
            </HealthAction>
          )}
          {/* Also while a sign-in is waited for: the user may have closed its window. */}
          {(hasFailed || status === "checking") && wantsSignIn(server) && (
            <HealthAction
              subject={name}
              testId={`mcp-health-reauthorize-${id}`}
              onClick={() => void signInAgain()}
            >
              {t(I18nKey.MCP$HEALTH_REAUTHORIZE)}
            </HealthAction>
          )}
          {docsUrl && (
            <a
              href={docsUrl}
              target="_blank"
              rel="noopener noreferrer"
              className="hover:text-contrast underline underline-offset-2"
            >
              {t(I18nKey.MCP$VIEW_DOCS)}
            </a>
          )}
        </div>
      </div>
    </div>
  );
}
