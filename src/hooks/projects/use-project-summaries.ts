import { useQueries, type UseQueryResult } from "@tanstack/react-query";
import { compactId, type Project, type ProjectConversations } from "@velquin/agent-server-client";
import { useCallback, useEffect, useState } from "react";
import { connect } from "#/api/connect.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { limitTasks } from "#/utils/data/limit-tasks.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { isNeedsYouConversation } from "#/utils/projects/project-conversation-groups.ts";
import { projectConversationsQuery } from "./projects-query.ts";
import { useProjects } from "./use-projects.ts";

/** A browser opens few connections to a server, and the page needs some of them itself. */
const askInTurn = limitTasks(3);

const LONGEST_WAIT_MS = 1000;

export type ProjectSummary = {
  project: Project;
  /** How many of its conversations wait for the user. */
  needsYou: number;
  working: boolean;
  /** As a moment. */
  lastActive: number;
};

const NO_PROJECTS: Project[] = [];

const parseMoment = (time: string) => parseServerTimestamp(time).getTime() || 0;

/** `answer` is missing until the server has told the project's conversations. */
export function summarizeProject(
  project: Project,
  answer: ProjectConversations | undefined,
): ProjectSummary {
  const { coordinator = null, conversations = [] } = answer ?? {};
  const all = coordinator ? [coordinator, ...conversations] : conversations;
  return {
    project,
    needsYou: all.filter(isNeedsYouConversation).length,
    working: all.some(({ attention }) => attention === "working"),
    lastActive: [project, ...all].reduce(
      (latest, { updated_at }) => Math.max(latest, parseMoment(updated_at)),
      0,
    ),
  };
}

/** Those that wait for the user come first, then those where something has happened last. */
export const sortProjectSummaries = (summaries: ProjectSummary[]): ProjectSummary[] =>
  summaries.toSorted(
    (a, b) => Number(b.needsYou > 0) - Number(a.needsYou > 0) || b.lastActive - a.lastActive,
  );

/** The projects with what their conversations are at. */
export function useProjectSummaries(): {
  items: ProjectSummary[];
  isLoaded: boolean;
  /** Each first answer may change the order, so a list best waits for them, but not for late ones. */
  isReady: boolean;
} {
  const active = useActiveBackend();
  const { data: projects = NO_PROJECTS, isSuccess: isLoaded, isPending, refetch } = useProjects();
  const service = connect(active, ProjectsService);

  const combine = useCallback(
    (answers: UseQueryResult<ProjectConversations>[]) => ({
      items: sortProjectSummaries(
        projects.map((project, index) => summarizeProject(project, answers[index]?.data)),
      ),
      isAnyGone: answers.some(({ error }) => isSdkHttpStatusError(error, 404)),
      isComplete: answers.every(({ isPending, failureCount }) => !isPending || failureCount > 0),
    }),
    [projects],
  );
  const { items, isAnyGone, isComplete } = useQueries({
    queries: projects.map(({ id }) => ({
      ...projectConversationsQuery(active, compactId(id)),
      queryFn: () => askInTurn(() => service.listConversations(id)),
      staleTime: 10_000,
      refetchInterval: 20_000,
    })),
    combine,
  });
  // Somebody has deleted it in another window.
  useEffect(() => {
    if (isAnyGone) void refetch();
  }, [isAnyGone, refetch]);
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsLate, LONGEST_WAIT_MS, true);
    return () => clearTimeout(timer);
  }, []);
  const isReady = useHasBeen(!isPending && (isComplete || isLate));
  return { items, isLoaded, isReady };
}
