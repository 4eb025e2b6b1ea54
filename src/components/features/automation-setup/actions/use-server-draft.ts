/*
 * Reads a draft through the query cache and lets callers put a newer copy into it. Reading and
 * writing build their key with the same function, so a kept draft shows up without another
 * request.
 */
import { skipToken, useQuery, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_DRAFTS_QUERY_KEY } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";

/** What the server keeps of the form, with what it says of it. */
export function useServerDraft(draftId: string | undefined) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  // Backend and organisation are part of the key, so the same id elsewhere never shares an entry.
  const keyOf = (id: string | undefined) => [
    ...AUTOMATION_DRAFTS_QUERY_KEY,
    id,
    active.backend.id,
    active.orgId,
  ];
  // Without an id, skipToken keeps the query from running at all.
  const { data, error } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: keyOf(draftId),
    queryFn: draftId ? () => connect(active, AutomationService).getServerDraft(draftId) : skipToken,
  });
  return {
    serverDraft: draftId ? data : undefined,
    isMissing: isUnsupportedEndpointError(error),
    // Filed under the draft's own id, not draftId, which is still undefined when a first save
    // returns.
    keep: (draft: AutomationDraft) => queryClient.setQueryData(keyOf(draft.id), draft),
  };
}
