/*
 * Lets the user connect to a backend during onboarding, either a new one or the present one if it
 * doesn't answer. CheckBackendStep decides between the two, shows the present backend's health in
 * a banner and takes what the connection form reports: it updates that backend or adds another,
 * then goes on or closes. Meanwhile useReturnOfBackend keeps probing a local backend that is down,
 * and once a probe succeeds it has the health asked for again.
 */
import { type QueryClient, useQuery, useQueryClient } from "@tanstack/react-query";
import { LoaderCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getAgentServerFormDefaults, isAuthRequired } from "#/api/agent-server-config.ts";
import { resetBackendHealth } from "#/api/backend-registry/health-store.ts";
import { probeBackendWithQuickRetry } from "#/api/backend-health/probe-backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { isSameCloudHost } from "#/api/backend-registry/cloud-host.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { BackendConnectionOptions } from "#/components/blocks/backends/backend-connection-options.tsx";
import { getBackendStatusLabel } from "#/components/blocks/backends/get-backend-status-label.ts";
import type { OnBackendConnected } from "#/components/blocks/backends/on-backend-connected.ts";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import {
  type BackendHealthStatus,
  useBackendsHealth,
} from "#/hooks/backends/use-backends-health.ts";
import { BACKEND_HEALTH_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isBackendReplaced } from "./is-backend-replaced.ts";
import { OnboardingStep } from "./onboarding-step.tsx";

function ConnectionBanner({
  backend,
  health,
}: {
  backend: Backend;
  health: BackendHealthStatus | undefined;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Only a plain false counts as disconnected. A health that is missing or has no verdict yet
  // shows the spinner, and so does true, so the banner never announces a success.
  if (health?.isConnected !== false) {
    return (
      <p
        role="status"
        data-testid="onboarding-backend-checking"
        className="text-muted flex items-center gap-2 text-sm"
      >
        <LoaderCircle aria-hidden className="size-4 animate-spin motion-reduce:animate-none" />
        {t(I18nKey.ONBOARDING$BACKEND_CHECKING)}
      </p>
    );
  }
  return (
    <ErrorAlert testId="onboarding-backend-disconnected">
      <p className="font-medium">{getBackendStatusLabel(t, backend, health)}</p>
      <p>{t(I18nKey.ONBOARDING$BACKEND_DISCONNECTED_BODY)}</p>
    </ErrorAlert>
  );
}

const LOOK_AGAIN_AFTER_MS = 2000;

/** A server that has only just been started should not need the user. */
function useReturnOfBackend(backend: Backend, isGone: boolean): void {
  const queryClient = useQueryClient();
  // A query that serves as a timer: while the backend is gone it probes every two seconds, and it
  // stops once isGone turns false. The interval is the retry, so React Query's own is off. Nobody
  // reads the result.
  useQuery({
    queryKey: ["onboarding-backend-return", getBackendScopeKey({ backend, orgId: null })],
    queryFn: async () => {
      await probeBackendWithQuickRetry(backend);
      // Not reached when the probe throws, so the health is reset only after an answer.
      await askForHealthAgain(queryClient, backend.id);
      // React Query takes undefined from a query function as an error, so something has to be
      // returned.
      return true;
    },
    enabled: isGone && backend.kind === "local",
    refetchInterval: LOOK_AGAIN_AFTER_MS,
    gcTime: 0,
    retry: false,
    meta: { disableToast: true },
  });
}

/** After good news: the last verdict would else hold for another while. */
async function askForHealthAgain(queryClient: QueryClient, backendId: string): Promise<void> {
  // The old verdict goes before the queries are invalidated, so that it isn't there any more when
  // they run again.
  resetBackendHealth(backendId);
  await queryClient.invalidateQueries({
    queryKey: BACKEND_HEALTH_QUERY_KEYS.forBackend(backendId),
  });
}

/** Where a user without a backend that answers connects to one. */
export function CheckBackendStep({ onNext, onClose }: { onNext: () => void; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { active, addBackend, updateBackend, setActive } = useActiveBackendContext();
  const { backend, orgId } = active;
  const queryClient = useQueryClient();
  const { trackBackendAdded } = useTracking();
  const lockedHost = getLockedCloudHost();
  // On a page locked to one cloud host, a backend counts as elsewhere unless it is a cloud one on
  // that very host. A local backend is therefore always elsewhere there.
  const isLockedElsewhere =
    lockedHost !== null && !(backend.kind === "cloud" && isSameCloudHost(backend.host, lockedHost));
  // In both cases the step offers a fresh connection instead of mending the present one.
  const isNew = isNoBackend(backend) || isLockedElsewhere;
  // The hook has to run on every render, so for a new connection it gets an empty list instead of
  // being skipped.
  const health = useBackendsHealth(isNew ? [] : [backend])[backend.id];

  useReturnOfBackend(backend, health?.isConnected === false);

  const { baseUrl, sessionApiKey } = getAgentServerFormDefaults();
  const newBackend = { name: "Local", host: baseUrl, apiKey: sessionApiKey };

  const handleConnected: OnBackendConnected = (connection, method) => {
    // If the connection takes the place of the present backend, that one is updated under its old
    // id; otherwise another is added beside it.
    if (isBackendReplaced(backend, connection, lockedHost)) {
      updateBackend(backend.id, connection);
      // The organisation belongs to the old address.
      if (connection.host !== backend.host && orgId) setActive(backend.id);
      // Not awaited, so the next step doesn't have to wait for the new health.
      void askForHealthAgain(queryClient, backend.id);
    } else {
      addBackend(connection);
    }
    // Tells only whether there is a key, not the key itself.
    trackBackendAdded({
      backendKind: connection.kind,
      connectionMethod: method,
      hasApiKey: connection.apiKey !== "",
      source: "onboarding",
    });
    // With a locked host, a cloud connection closes the onboarding here; any other connection
    // leads to the next step.
    if (lockedHost && connection.kind === "cloud") onClose();
    else onNext();
  };

  const newTitle = lockedHost ? I18nKey.ONBOARDING$LOGIN_TO_CLOUD_TITLE : I18nKey.BACKEND$ADD_TITLE;
  return (
    <OnboardingStep
      testId="onboarding-step-check-backend"
      title={t(isNew ? newTitle : I18nKey.ONBOARDING$BACKEND_TITLE)}
      {...(!isNew && { subtitle: t(I18nKey.ONBOARDING$BACKEND_SUBTITLE) })}
    >
      {!isNew && <ConnectionBanner backend={backend} health={health} />}
      <BackendConnectionOptions
        // The form takes what it begins with once.
        key={isNew ? "new" : backend.id}
        onConnected={handleConnected}
        testIdRoot="onboarding-backend"
        initialManualBackend={isNew ? newBackend : backend}
        requireManualApiKey={isAuthRequired()}
        manualSubmitLabel={t(I18nKey.ONBOARDING$NEXT)}
        manualSubmittingLabel={t(I18nKey.SETTINGS$SAVING)}
        manualSubmitTestId="onboarding-backend-next"
        analyticsSource="onboarding"
      />
    </OnboardingStep>
  );
}
