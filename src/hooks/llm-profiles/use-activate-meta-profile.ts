import { useMutation, useQueryClient } from "@tanstack/react-query";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { refreshAfterMetaProfileChange } from "./refresh-after-meta-profile-change.ts";

/** Takes the name of a router, which then serves all conversations of an organisation. */
export function useActivateMetaProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (name: string) => MetaProfilesService.activateMetaProfile(name),
    onSuccess: () => refreshAfterMetaProfileChange(queryClient),
    meta: { disableToast: true },
  });
}
