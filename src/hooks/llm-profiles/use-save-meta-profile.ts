/*
 * Writes a router's config under its name, then invalidates the meta profile lists and stays
 * pending until that is done. After a failed save, the cached lists are left as they are.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { MetaProfile } from "@velquin/agent-server-client";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { META_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Replaces the router of that name. */
export function useSaveMetaProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: ({ name, config }: MetaProfile) =>
      MetaProfilesService.saveMetaProfile(name, config),
    onSuccess: () => queryClient.invalidateQueries({ queryKey: META_PROFILES_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
