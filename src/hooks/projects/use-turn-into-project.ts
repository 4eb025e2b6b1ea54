/*
 * Decides what can be offered for a conversation, opening its project or making one from it, and
 * carries that out. `useTurnIntoProject` returns one function that can be called for many
 * conversations: it rules out the unsuitable ones, then looks for an existing project, and only
 * then offers the mutation. The mutation shows a loading toast, loads the actual work on demand,
 * marks the affected queries stale and goes to the new project.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useCallback, useMemo } from "react";
import toast from "react-hot-toast";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { projectEntryPath, projectPath } from "#/utils/projects/project-paths.ts";
import {
  canTurnIntoProject,
  getConversationProjectId,
} from "#/utils/projects/source-conversation.ts";
import { projectsQueryKey } from "./projects-query.ts";
import { useProjects } from "./use-projects.ts";
import { useProjectsEnabled } from "./use-projects-enabled.ts";

/** What the menus offer for a conversation. */
export type ProjectAction = { action: "open" | "turn"; run: () => void };

export const turnIntoProjectLabelKey = (action: ProjectAction["action"]): I18nKey =>
  action === "open" ? I18nKey.PROJECTS$OPEN_ITS_PROJECT : I18nKey.PROJECTS$TURN_INTO;

/**
 * The same for each component that uses the mutation, so that a run begun in one menu is found
 * from another.
 */
const MUTATION_KEY = ["turn-into-project"];

function useTurnIntoProjectMutation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  const { mutate } = useMutation({
    mutationKey: MUTATION_KEY,
    async mutationFn(source: AppConversation) {
      // Read once when the mutation starts, so that the work and the invalidation below concern
      // the same backend even if the user switches meanwhile.
      const environment = getActiveBackend();
      const toastId = toast.loading(t(I18nKey.PROJECTS$TURNING_INTO));
      try {
        // Seldom needed, and no part of the first screen.
        const { turnIntoProject } = await import("./turn-into-project.ts");
        return await turnIntoProject(environment, source);
      } finally {
        // Reached after a project, after null and after a thrown error, such as a failed import,
        // so the loading toast can't stay behind.
        toast.dismiss(toastId);
        const { lists, detailsOf } = CONVERSATION_QUERY_KEYS;
        // Not awaited: going to the new project doesn't wait until the lists have been read again.
        for (const queryKey of [projectsQueryKey(environment.backend), lists, detailsOf(source.id)])
          void queryClient.invalidateQueries({ queryKey });
      }
    },
    // A null result arrives here as a success, too, and leaves the user on the page.
    onSuccess: (project) => project && void navigate(projectEntryPath(project)),
    meta: { disableToast: true },
  });
  // Only `mutate` is handed out, since it keeps its identity between renders, while the mutation's
  // whole result doesn't. The callback below depends on it.
  return mutate;
}

/** Returns what tells what can be done with a conversation, if anything. */
export function useTurnIntoProject(): (
  conversation: AppConversation | null | undefined,
) => ProjectAction | null {
  const isEnabled = useProjectsEnabled();
  const { data: projects } = useProjects();
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  const turn = useTurnIntoProjectMutation();
  return useCallback(
    (conversation) => {
      if (!isEnabled || !conversation || !canTurnIntoProject(conversation)) return null;
      const projectId = getConversationProjectId(conversation, projects);
      if (projectId) {
        return { action: "open", run: () => void navigate(projectPath(projectId)) };
      }
      // Looked up in the mutation cache at the moment of the click, so an action that was built
      // before another run began still notices that run. The id is compared because the key alone
      // would also match runs for other conversations.
      const isPending = () =>
        queryClient.isMutating({
          mutationKey: MUTATION_KEY,
          predicate: ({ state }) =>
            (state.variables as AppConversation | undefined)?.id === conversation.id,
        }) > 0;
      return {
        action: "turn",
        // A second click for the same conversation does nothing while the first runs; another
        // conversation can be turned at the same time.
        run() {
          if (!isPending()) turn(conversation);
        },
      };
    },
    [isEnabled, projects, queryClient, navigate, turn],
  );
}

export function useConversationProjectAction(
  conversation: AppConversation | null | undefined,
): ProjectAction | null {
  const getAction = useTurnIntoProject();
  // Gives the same object until the conversation or something that `getAction` depends on changes.
  return useMemo(() => getAction(conversation), [getAction, conversation]);
}
