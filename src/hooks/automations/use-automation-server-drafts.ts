/*
 * Reads one page of the unfinished automations that the active backend keeps. The capabilities are
 * asked first and decide whether drafts are requested at all; the drafts query waits until that
 * question has been answered or has failed. A backend without drafts yields an empty page, while
 * other failures reach the caller as an error.
 */
import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_DRAFTS_QUERY_KEY } from "#/hooks/query-keys.ts";
import { supportsAutomationDrafts } from "#/utils/automations/automation-capabilities.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";
import { useAutomationCapabilities } from "./use-automation-capabilities.ts";

export const NO_DRAFTS = { drafts: [], total: 0 };

/** The automations that were saved before they were finished. */
export function useAutomationServerDrafts({ limit = 50, offset = 0, enabled = true } = {}) {
  const active = useActiveBackend();
  const capabilities = useAutomationCapabilities({ enabled });
  const isSupported = supportsAutomationDrafts(capabilities.data);
  const place = [active.backend.id, active.orgId];
  // isSupported is part of the key, so an empty page given for want of support is not taken for
  // the answer once support is reported.
  const drafts = useQuery({
    queryKey: [...AUTOMATION_DRAFTS_QUERY_KEY, { limit, offset }, ...place, isSupported],
    queryFn: async () => {
      if (!isSupported) return NO_DRAFTS;
      try {
        return await connect(active, AutomationService).listServerDrafts({ limit, offset });
      } catch (error) {
        if (isUnsupportedEndpointError(error)) return NO_DRAFTS;
        throw error;
      }
    },
    enabled: enabled && !capabilities.isPending,
    staleTime: 0,
    // Their list says itself what is wrong.
    meta: { disableToast: true },
  });
  // Until the backend has said whether it keeps drafts, nobody knows that there are none.
  const isUnknown = capabilities.isLoadingError && !isUnsupportedEndpointError(capabilities.error);
  // Error and refetch come from the same query, so trying again repeats the question that failed.
  // The data is withheld then, as the drafts query may already have settled on NO_DRAFTS.
  const { error, refetch } = isUnknown ? capabilities : drafts;
  return { data: isUnknown ? undefined : drafts.data, error, refetch };
}
