/*
 * Turns a method of WorkspacesService into a mutation on the active backend. The four hooks at the
 * end differ only in the method that they pick; connecting and refreshing the lists are shared.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type Connected, connect } from "#/api/connect.ts";
import { WorkspacesService } from "#/api/workspaces-service/workspaces-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { LOCAL_WORKSPACES_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** What can be done to the list of saved folders. */
function useWorkspaceChange<Change, Answer>(
  getSend: (service: Connected<typeof WorkspacesService>) => (change: Change) => Promise<Answer>,
) {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  return useMutation({
    mutationFn: (change: Change) => getSend(connect(active, WorkspacesService))(change),
    // The promise is returned, so the mutation stays pending until the lists on show have been
    // fetched again.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: LOCAL_WORKSPACES_QUERY_KEYS.all }),
  });
}

/**
 * The method is picked here and called later without its service in front, so it must not rely on
 * `this` being set by the call.
 */
export const useAddWorkspaces = () => useWorkspaceChange((service) => service.addWorkspaces);
export const useRemoveWorkspace = () => useWorkspaceChange((service) => service.removeWorkspace);
export const useAddWorkspaceParents = () =>
  useWorkspaceChange((service) => service.addWorkspaceParents);
export const useRemoveWorkspaceParent = () =>
  useWorkspaceChange((service) => service.removeWorkspaceParent);
