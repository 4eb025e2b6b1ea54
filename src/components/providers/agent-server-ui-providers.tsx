import { type QueryClient, QueryClientProvider } from "@tanstack/react-query";
import type { i18n as I18n } from "i18next";
import { type ComponentProps, lazy, Suspense, useEffect, useState } from "react";
import { I18nextProvider } from "react-i18next";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { FeaturePolicyProvider } from "#/hooks/page/feature-policy-context.tsx";
import { getDefaultI18n, getI18n, setI18n, VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  getDefaultQueryClient,
  getQueryClient,
  setActiveQueryClient,
} from "#/query-client-config.ts";
import { setTelemetryIdentity } from "#/services/telemetry/analytics-client.ts";
import { setTelemetryCloudContext } from "#/services/telemetry/event-properties.ts";
import type { FeaturePolicy } from "#/utils/browser/feature-policy.ts";
import { AgentServerUIRoot } from "./agent-server-ui-root.tsx";
import { type AnalyticsConfig, AnalyticsProvider } from "./analytics-provider.tsx";

const OrganizationGate = lazy(async () => {
  const { OrganizationGate } =
    await import("#/components/features/organizations/organization-gate.tsx");
  return { default: OrganizationGate };
});

/** The product's own analytics project, as the telemetry service knows it. */
export const DEFAULT_ANALYTICS_CONFIG: AnalyticsConfig = { provider: "posthog" };

type AgentServerUIProvidersProps = ComponentProps<typeof AgentServerUIRoot> & {
  queryClient?: QueryClient;
  i18n?: I18n;
  /** Absent: none. */
  analytics?: AnalyticsConfig;
  /** False where the document has a styled root already. */
  withStyleRoot?: boolean;
  /** Holds the content back until the active cloud has an organisation. */
  resolveCloudOrganization?: boolean;
  /** Absent: the one that the page was served with. */
  featurePolicy?: FeaturePolicy;
};

const CLOUD_TELEMETRY = { setTelemetryCloudContext, setTelemetryIdentity };

/** Code outside of components must work with the same instances as the components. */
function useAsActiveInstances(queryClient: QueryClient, i18n: I18n): void {
  const [previous] = useState(() => ({ queryClient: getQueryClient(), i18n: getI18n() }));
  // At once, since the content reads them while it renders for the first time.
  setActiveQueryClient(queryClient);
  setI18n(i18n);
  useEffect(() => {
    setActiveQueryClient(queryClient);
    setI18n(i18n);
    return () => {
      setActiveQueryClient(previous.queryClient);
      setI18n(previous.i18n);
    };
  }, [queryClient, i18n, previous]);
}

/** What every screen of the page lives in. */
export function AgentServerUIProviders({
  children,
  queryClient = getDefaultQueryClient(),
  i18n = getDefaultI18n(),
  analytics,
  withStyleRoot = true,
  resolveCloudOrganization = false,
  featurePolicy,
  ...rootProps
}: AgentServerUIProvidersProps) {
  useAsActiveInstances(queryClient, i18n);
  const policed = <FeaturePolicyProvider policy={featurePolicy}>{children}</FeaturePolicyProvider>;
  const content = (
    <AnalyticsProvider config={analytics}>
      {resolveCloudOrganization ? (
        <Suspense>
          <OrganizationGate>{policed}</OrganizationGate>
        </Suspense>
      ) : (
        policed
      )}
    </AnalyticsProvider>
  );
  return (
    <I18nextProvider i18n={i18n} defaultNS={VELQUIN_I18N_NAMESPACE}>
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={CLOUD_TELEMETRY}>
          {withStyleRoot ? (
            <AgentServerUIRoot {...rootProps}>{content}</AgentServerUIRoot>
          ) : (
            content
          )}
        </ActiveBackendProvider>
      </QueryClientProvider>
    </I18nextProvider>
  );
}
