/*
 * Creates a meta profile from a draft, on the backend that is active when the mutation runs rather
 * than at render. The LLM profiles are invalidated first, then the refresh for meta profiles
 * follows, and the mutation stays pending until both are over.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { createMetaProfile, type MetaProfileDraft } from "./create-meta-profile.ts";
import { refreshAfterMetaProfileChange } from "./refresh-after-meta-profile-change.ts";

export function useCreateMetaProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (draft: MetaProfileDraft) => createMetaProfile(draft, getActiveBackend()),
    // Also after a failure: some of the LLM profiles may exist by then.
    async onSettled() {
      await queryClient.invalidateQueries({ queryKey: LLM_PROFILES_QUERY_KEYS.all });
      await refreshAfterMetaProfileChange(queryClient);
    },
    meta: { disableToast: true },
  });
}
