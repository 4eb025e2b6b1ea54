import type { Project } from "@velquin/agent-server-client";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { beginProject, type ProjectPlan } from "#/hooks/projects/begin-project.ts";
import { displayProjectStartError } from "#/hooks/projects/display-project-start-error.ts";
import { projectsQueryKey } from "#/hooks/projects/projects-query.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";

const begin = () => {
  const environment = getActiveBackend();
  return { environment, start: beginProject(environment) };
};

/** Goes on with the same project when it is called again after a failure. */
export function useCreateProject(onCreated: (project: Project) => void) {
  const queryClient = useQueryClient();
  const [latest, setLatest] = useState(begin);
  const [isUnfinished, setIsUnfinished] = useState(false);
  const { mutate, isPending } = useMutation({
    async mutationFn(plan: ProjectPlan) {
      // As long as there is no project, it belongs to the backend on which the user is.
      const current = isUnfinished || isActiveEnvironment(latest.environment) ? latest : begin();
      setLatest(current);
      const { environment, start } = current;
      try {
        return await start.run(plan);
      } catch (error) {
        displayProjectStartError(error, start, I18nKey.PROJECTS$CREATE_FAILED);
        setIsUnfinished(start.getMissingStep() !== "project");
        throw error;
      } finally {
        for (const queryKey of [
          projectsQueryKey(environment.backend),
          CONVERSATION_QUERY_KEYS.lists,
        ])
          void queryClient.invalidateQueries({ queryKey });
      }
    },
    meta: { disableToast: true },
  });
  return {
    /** Whoever closes the dialog meanwhile stays where they are. */
    create: (plan: ProjectPlan) => mutate(plan, { onSuccess: onCreated }),
    isPending,
    /** The project is there, but not all that belongs to it. */
    isUnfinished,
  };
}
