/*
 * Serves two stored lists of folders, workspaces and their parents, over HTTP. Additions and
 * deletions go through `stored.update` and identify an entry by its `path`; reading and adding
 * both answer with the two lists.
 */
import { z } from "zod";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { ApiRequest, Route } from "../../../server-kit/src/http/route.ts";
import { putItem, removeItem } from "../../../server-kit/src/json/items.ts";

/**
 * Only `path` is checked, other properties are kept, and a missing list counts as empty.
 */
const entries = z.array(z.looseObject({ path: z.string() })).default([]);

export const storedWorkspacesSchema = z.looseObject({
  workspaces: entries,
  workspaceParents: entries,
});

type StoredWorkspaces = z.infer<typeof storedWorkspacesSchema>;

/** The folders that the page offers for new conversations. */
export function workspaceListRoutes(stored: StateFile<StoredWorkspaces>): Route[] {
  const listWorkspaces = () => {
    const { workspaces, workspaceParents } = stored.read();
    // Named one by one, since the loose schema may hold other keys, which stay out of the answer.
    return { workspaces, workspaceParents };
  };

  // Handles both POST routes: the body's keys choose the lists, not the address. `{ "parents": [{
  // "path": "/src" }] }` puts one parent and no workspace.
  async function addWorkspaces(request: ApiRequest) {
    const { workspaces, parents } = await readBody(
      request,
      z.object({ workspaces: entries, parents: entries }),
    );
    stored.update((state) => {
      for (const workspace of workspaces) putItem(state.workspaces, "path", workspace);
      for (const parent of parents) putItem(state.workspaceParents, "path", parent);
    });
    return listWorkspaces();
  }

  // Returns a handler bound to one list; here, unlike adding, the address decides.
  const deleteFrom = (list: "workspaces" | "workspaceParents") => (request: ApiRequest) => ({
    deleted: stored.update((state) =>
      removeItem(state[list], "path", request.query.get("path") ?? ""),
    ),
  });

  return [
    jsonRoute("GET", "/api/workspaces", listWorkspaces),
    jsonRoute("POST", "/api/workspaces", addWorkspaces),
    jsonRoute("POST", "/api/workspaces/parents", addWorkspaces),
    jsonRoute("DELETE", "/api/workspaces", deleteFrom("workspaces")),
    jsonRoute("DELETE", "/api/workspaces/parents", deleteFrom("workspaceParents")),
  ];
}
