import { queryOptions } from "@tanstack/react-query";
import { compactId } from "@velquin/agent-server-client";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import type { ActiveBackend, Backend } from "#/api/backend-registry/backend.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { CONVERSATION_QUERY_KEYS, PROJECTS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

/** Begins the key of every project query of the backend. */
export const projectsQueryKey = ({ id, connectionRevision = 0 }: Backend) =>
  PROJECTS_QUERY_KEYS.forBackend(id, connectionRevision);

/** An id may come with hyphens or without: what is read of a project is read once. */
const projectKey = ({ backend }: ActiveBackend, projectId: string, ...rest: string[]) => [
  ...projectsQueryKey(backend),
  compactId(projectId),
  ...rest,
];

/** Each screen says itself what it couldn't read. */
const meta = { disableToast: true };

const CHANGING = {
  /** A server that has no projects, or not this one, won't have it at the next attempt either. */
  retry: (failures: number, error: unknown) => !isSdkHttpStatusError(error, 404) && failures < 2,
  meta,
};

/** For a file's content, whose key says which version it is. */
const LASTING = { staleTime: Infinity, meta };

/** Asks again and again, until the project is gone. */
export const everyUnlessMissing =
  (interval: number) =>
  ({ state }: { state: { error: unknown } }) =>
    !isSdkHttpStatusError(state.error, 404) && interval;

/** A read that starts after a switch would put what another backend says under the old key. */
function readAt<Data>(active: ActiveBackend, read: () => Promise<Data>): () => Promise<Data> {
  return async () => {
    assertActiveEnvironment(active);
    return read();
  };
}

export const projectListQuery = (active: ActiveBackend) =>
  queryOptions({
    queryKey: [...projectsQueryKey(active.backend), "list"],
    queryFn: readAt(active, ProjectsService.listProjects),
    staleTime: 15_000,
    ...CHANGING,
  });

export const projectQuery = (active: ActiveBackend, projectId: string) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "project"),
    queryFn: readAt(active, () => ProjectsService.getProject(projectId)),
    ...CHANGING,
  });

export const projectConversationsQuery = (active: ActiveBackend, projectId: string) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "conversations"),
    async queryFn({ client }) {
      try {
        return await readAt(active, () => ProjectsService.listConversations(projectId))();
      } catch (error) {
        if (isSdkHttpStatusError(error, 404)) {
          void client.invalidateQueries({
            queryKey: projectKey(active, projectId, "project"),
            // One that was never found would count as loading again, and bring back who asks this.
            predicate: ({ state }) => state.data !== undefined,
          });
          // The conversation that is open still names the project as its own.
          void client.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.details });
        }
        throw error;
      }
    },
    ...CHANGING,
  });

export const projectMemoryQuery = (active: ActiveBackend, projectId: string) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "memory"),
    queryFn: readAt(active, () => ProjectsService.listMemory(projectId)),
    ...CHANGING,
  });

/** `revision` and `updatedAt` only make a changed file a new entry of the cache. */
export const projectMemoryFileQuery = (
  active: ActiveBackend,
  projectId: string,
  name: string,
  revision: string,
) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "memory-file", name, revision),
    queryFn: readAt(active, () => ProjectsService.readMemory(projectId, name)),
    ...LASTING,
  });

export const projectArtifactsQuery = (active: ActiveBackend, projectId: string) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "artifacts"),
    queryFn: readAt(active, () => ProjectsService.listArtifacts(projectId)),
    ...CHANGING,
  });

export const projectArtifactTextQuery = (
  active: ActiveBackend,
  projectId: string,
  name: string,
  updatedAt: string,
) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "artifact-text", name, updatedAt),
    queryFn: readAt(active, () => ProjectsService.readArtifactText(projectId, name)),
    ...LASTING,
  });

export const projectArtifactBlobQuery = (
  active: ActiveBackend,
  projectId: string,
  name: string,
  updatedAt: string,
) =>
  queryOptions({
    queryKey: projectKey(active, projectId, "artifact-blob", name, updatedAt),
    queryFn: readAt(active, () => ProjectsService.downloadArtifact(projectId, name)),
    ...LASTING,
    gcTime: 60_000,
  });
