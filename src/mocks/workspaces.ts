/*
 * Answers workspace requests from two in-memory maps that live as long as the module. Both lists
 * get the same pair of handlers: a POST merges its entries into the map and returns the state of
 * both, and a DELETE tells whether the path was there. The workspace-session handlers touch
 * neither map.
 */
import type { Workspace, WorkspaceParent, WorkspacesAnswer } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";

const workspaces = new Map<string, Workspace>();
const workspaceParents = new Map<string, WorkspaceParent>();

const answerAll = () => {
  const answer: WorkspacesAnswer = {
    workspaces: [...workspaces.values()],
    workspaceParents: [...workspaceParents.values()],
  };
  return HttpResponse.json(answer);
};

/** The two lists are kept alike. */
const createListHandlers = <Entry extends { path: string }>(
  address: string,
  field: string,
  entries: Map<string, Entry>,
) => [
  http.post<never, Partial<Record<string, Entry[]>>>(address, async ({ request }) => {
    const body = await request.json();
    // An entry whose path is already known replaces the old one, and a body without the field
    // changes nothing.
    for (const entry of body[field] ?? []) entries.set(entry.path, entry);
    return answerAll();
  }),
  http.delete(address, ({ request }) => {
    const path = new URL(request.url).searchParams.get("path") ?? "";
    return HttpResponse.json({ deleted: entries.delete(path) });
  }),
];

export const workspaceHandlers = [
  http.get("*/api/workspaces", answerAll),
  ...createListHandlers("*/api/workspaces", "workspaces", workspaces),
  ...createListHandlers("*/api/workspaces/parents", "parents", workspaceParents),
  http.post("*/api/auth/workspace-session", () => HttpResponse.json({ ok: true })),
  http.delete("*/api/auth/workspace-session", () => new HttpResponse(null, { status: 204 })),
];
