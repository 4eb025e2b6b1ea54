import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationCapabilities } from "#/hooks/automations/use-automation-capabilities.ts";
import { useDeploymentSwitch } from "#/hooks/backends/use-deployment-switch.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { FACTORIES_QUERY_KEY } from "#/hooks/query-keys.ts";
import { hasAutomationInterface } from "#/manifests/automation-interface.ts";
import { automationListPath } from "#/manifests/automation-routes.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import { supportsFactories } from "#/utils/automations/automation-capabilities.ts";
import { factoryPath, readFactoryContext } from "#/utils/automations/factory-paths.ts";

/** Its switch among the experimental features. */
export const FACTORIES_FEATURE = "factories";

/** Whether automations can be put in groups on the active backend. */
export function useFactoriesSupport() {
  const { isOn, isLoading } = useDeploymentSwitch("isFactoriesEnabled", FACTORIES_FEATURE);
  // Every page has the sidebar, and most people have no factories.
  const capabilities = useAutomationCapabilities({ enabled: isOn && hasAutomationInterface() });
  return {
    // Others may be asking for the capabilities while nobody here waits for them.
    isLoading: isLoading || (isOn && capabilities.isLoading),
    isSupported: isOn && supportsFactories(capabilities.data),
    /** Nobody knows: the service that would tell doesn't answer. */
    isUnknown: isOn && capabilities.isError,
    checkAgain: () => void capabilities.refetch(),
  };
}

export function useFactories({ enabled = true, staleTime = 0 } = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...FACTORIES_QUERY_KEY, active.backend.id, active.orgId],
    queryFn: () => connect(active, AutomationService).listFactories(),
    enabled,
    staleTime,
  });
}

export function useFactory(id: string, { enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...FACTORIES_QUERY_KEY, id, active.backend.id, active.orgId],
    queryFn: () => connect(active, AutomationService).getFactory(id),
    enabled: enabled && id !== "",
    staleTime: 0,
    retry: shouldRetryTransientError,
    // Its page says itself what is wrong.
    meta: { disableToast: true },
  });
}

/** The pages show failures beside the name that they concern. */
function useFactoryChange<Variables, Answer>(
  change: (
    service: Pick<typeof AutomationService, "createFactory" | "renameFactory" | "deleteFactory">,
    variables: Variables,
  ) => Promise<Answer>,
  onSuccess?: (variables: Variables) => void,
) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => change(connect(active, AutomationService), variables),
    onSuccess(_answer, variables) {
      onSuccess?.(variables);
      return queryClient.invalidateQueries({ queryKey: FACTORIES_QUERY_KEY });
    },
    meta: { disableToast: true },
  });
}

export const useCreateFactory = () =>
  useFactoryChange((service, name: string) => service.createFactory(name));

export const useRenameFactory = () =>
  useFactoryChange((service, { id, name }: { id: string; name: string }) =>
    service.renameFactory(id, name),
  );

export function useDeleteFactory() {
  const queryClient = useQueryClient();
  return useFactoryChange(
    (service, id: string) => service.deleteFactory(id),
    (id) => queryClient.removeQueries({ queryKey: [...FACTORIES_QUERY_KEY, id] }),
  );
}

/** The id of the factory in which the user works, or null. */
export function useFactoryContext(): string | null {
  const { currentPath, currentSearch } = useNavigation();
  return readFactoryContext(currentPath, currentSearch);
}

/** Where the automations are listed from which the user has come: that of a factory hides no others. */
export function useAutomationListPath(): string {
  const factoryId = useFactoryContext();
  return factoryId ? factoryPath(factoryId) : automationListPath();
}
