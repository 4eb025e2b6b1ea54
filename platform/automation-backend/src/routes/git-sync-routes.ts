/*
 * Lets a user set up, test and start the syncing of automations with a git repository. The
 * handlers hold no state and pass everything to `gitSync`, whose status is also the answer after a
 * change or a start.
 */
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { API_PREFIX, type Context } from "../context.ts";
import { GitSyncChange } from "../git-sync/git-sync-settings.ts";
import { messageOf } from "../message-of.ts";
import { readChecked } from "../read-checked.ts";

const PATH = `${API_PREFIX}/v1/git-sync`;

export const gitSyncRoutes = ({ gitSync }: Context): DescribedRoute[] => [
  {
    method: "GET",
    path: `${PATH}/status`,
    summary: "How the automations are kept in a git repository, and how the last sync went.",
    handle: () => ({ json: gitSync.status() }),
  },
  {
    method: "PUT",
    path: `${PATH}/config`,
    summary: "Changes in which repository the automations are kept. What isn't sent stays.",
    accepts: GitSyncChange,
    async handle(request) {
      // Awaited, so that the status answered below is read after the new settings were taken in.
      await gitSync.configure(await readChecked(request, GitSyncChange));
      return { json: gitSync.status() };
    },
  },
  {
    method: "POST",
    path: `${PATH}/check`,
    summary: "Whether the repository can be reached with changed settings. Saves nothing.",
    accepts: GitSyncChange,
    async handle(request) {
      const change = await readChecked(request, GitSyncChange);
      // A failed check is an answer here and not an error of the request: success becomes null, a
      // rejection becomes its message. The request's signal is handed on, so the check can end
      // when the caller has gone.
      const problem = await gitSync.check(change, request.signal).then(() => null, messageOf);
      return { json: problem === null ? { ok: true } : { ok: false, detail: problem } };
    },
  },
  {
    method: "POST",
    path: `${PATH}/sync`,
    summary: "Begins a sync now. The status tells how it goes.",
    handle() {
      // Not awaited: 202 says that the sync was accepted, and its outcome has to be asked for at
      // the status route.
      gitSync.start();
      return { status: 202, json: gitSync.status() };
    },
  },
];
