import { useQuery } from "@tanstack/react-query";
import type { TavrelExtension } from "@velquin/agent-server-client";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useIsExtensionAllowed } from "#/stores/allowed-extensions.ts";
import { useTavrelExtensionsSupport } from "./use-tavrel-extensions-support.ts";

export type InstalledTavrelExtension = TavrelExtension & {
  /** It is enabled, and the user has allowed it in this browser where that is needed. */
  isOn: boolean;
};

/** The apps of the active backend. A cloud's can be changed by others at any time. */
export function useInstalledTavrelExtensions({ enabled = true } = {}) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const { isSupported } = useTavrelExtensionsSupport();
  const isAllowed = useIsExtensionAllowed(active);
  return useQuery({
    queryKey: TAVREL_EXTENSIONS_QUERY_KEYS.installed(
      backend.id,
      orgId,
      backend.connectionRevision ?? 0,
    ),
    async queryFn() {
      // Every page asks for the list, and has no other use for the service as long as there is no app.
      const { TavrelExtensionsService } =
        await import("#/api/tavrel-extensions/tavrel-extensions-service.ts");
      return connect(active, TavrelExtensionsService).listInstalled();
    },
    select: (installed) =>
      installed.map((extension): InstalledTavrelExtension => ({
        ...extension,
        isOn: extension.enabled && isAllowed(extension.name),
      })),
    enabled: enabled && isSupported,
    retry: false,
    refetchInterval: backend.kind === "cloud" && 60_000,
    meta: { disableToast: true, backendId: backend.id },
  });
}
