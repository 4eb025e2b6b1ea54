import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { connect, type Connected } from "#/api/connect.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { projectsQueryKey } from "./projects-query.ts";

/** A change of a project, after which every screen reads its backend's projects again. */
export function useProjectChange<Variables, Result>(
  change: (service: Connected<typeof ProjectsService>, variables: Variables) => Promise<Result>,
  options: {
    /** Said when the failure says nothing itself. */
    failure: I18nKey;
    /** It shows in their lists and on their own pages, too. */
    changesConversations?: boolean;
  },
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => change(connect(active, ProjectsService), variables),
    meta: { disableToast: true },
    onError: (error) => displayRequestErrorToast(error, t(options.failure)),
    async onSettled() {
      const stale: (readonly unknown[])[] = [projectsQueryKey(active.backend)];
      if (options.changesConversations) {
        stale.push(CONVERSATION_QUERY_KEYS.lists, CONVERSATION_QUERY_KEYS.details);
      }
      await Promise.all(stale.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    },
  });
}
