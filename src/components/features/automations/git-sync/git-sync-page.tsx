import { useTranslation } from "react-i18next";
import {
  AutomationsBackendUnavailable,
  AutomationsErrorState,
} from "#/components/blocks/automations/automation-notices.tsx";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useAutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { useGitSyncStatus } from "#/hooks/automations/use-git-sync.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { getAutomationInterfaceCopy } from "#/manifests/automation-interface.ts";
import { automationListPath } from "#/manifests/automation-routes.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { GitSyncDetails } from "./git-sync-details.tsx";
import { GitSyncSkeleton } from "./git-sync-skeleton.tsx";

const IDLE_POLL_MS = 15_000;

function BackToAutomations() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <BackNavButton to={automationListPath()}>
      {getAutomationInterfaceCopy(t).detailBackLabel}
    </BackNavButton>
  );
}

const Refusal = (texts: { title: string; message: string }) => (
  <MessageScreen icon={SvgExclamationCircle} {...texts}>
    <BackToAutomations />
  </MessageScreen>
);

function GitSync() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const permissions = useAutomationPermissions();
  const health = useAutomationHealth();
  const isHealthy = health.data?.status === "ok";
  const status = useGitSyncStatus({
    enabled: isHealthy && permissions.canManage,
    refetchInterval: IDLE_POLL_MS,
  });

  if (health.isPending || permissions.isLoading) return <GitSyncSkeleton />;
  if (permissions.isUnknown)
    return <AutomationsErrorState isWholePage onRetry={permissions.checkAgain} />;
  if (!permissions.canManage) {
    return (
      <Refusal
        title={t(I18nKey.AUTOMATIONS$GIT_SYNC$NO_ACCESS_TITLE)}
        message={t(I18nKey.AUTOMATIONS$GIT_SYNC$NO_ACCESS_MESSAGE)}
      />
    );
  }
  if (!isHealthy)
    return <AutomationsBackendUnavailable isWholePage onRetry={() => void health.refetch()} />;
  if (status.data) {
    return (
      <div className="h-full [scrollbar-gutter:stable] overflow-y-auto">
        <div className="mx-auto flex w-full max-w-220 flex-col gap-6 px-4 py-6 md:px-6">
          <BackToAutomations />
          <GitSyncDetails status={status.data} />
        </div>
      </div>
    );
  }
  if (status.isPending) return <GitSyncSkeleton />;
  if (getHttpStatus(status.error) === 404) {
    return (
      <Refusal
        title={t(I18nKey.AUTOMATIONS$GIT_SYNC$UNSUPPORTED_TITLE)}
        message={t(I18nKey.AUTOMATIONS$GIT_SYNC$UNSUPPORTED_MESSAGE)}
      />
    );
  }
  return <AutomationsErrorState isWholePage onRetry={() => void status.refetch()} />;
}

/** Keeps the automations in a git repository, where they outlive restarts and can be shared. */
export function GitSyncPage() {
  const { backend, orgId } = useActiveBackend();
  // What is typed or waited for belongs to one backend.
  return <GitSync key={`${backend.id} ${orgId}`} />;
}
