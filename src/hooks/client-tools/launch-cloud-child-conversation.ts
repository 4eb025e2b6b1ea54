/*
 * Starts a child in the cloud and waits until its conversation has an id. The request is filled
 * from the call and, where no repository is named, from the parent's stored metadata. Its start
 * task is recorded in localStorage under a key of the call, so a repeated call picks up the old
 * task. Polling then follows that task to a conversation, an error or a timeout, and the outcome
 * is returned as a result object.
 */
import type { Backend } from "#/api/backend-registry/backend.ts";
import { buildRouterAtStartSystemSuffix } from "#/api/agent-server-adapter/router-at-start.ts";
import {
  createCloudAppConversation,
  findUsableCloudBackend,
  getCloudAppConversationStartTask,
} from "#/api/cloud/conversation-service.api.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import {
  type ChildConversationParams,
  getCloudStartKey,
  type LaunchCall,
  toLaunchError,
} from "./child-conversation-params.ts";

/**
 * Three minutes, which at one poll every 3 seconds makes about 60 polls at most.
 */
const START_TIMEOUT_MS = 180_000;
const START_POLL_INTERVAL_MS = 3000;

/**
 * Goes on with the start that a page has begun which was closed meanwhile. Null when nobody can tell
 * what has become of that: a second one would do the same work again.
 */
async function beginStart(
  storageKey: string,
  backend: Backend,
  create: () => Promise<AppConversationStartTask>,
): Promise<AppConversationStartTask | null> {
  // Null means that nothing was begun. A task id is looked up again, and an entry without one
  // means that a start was sent whose answer never got stored.
  const begunId = readBrowserStorage("localStorage", storageKey);
  if (begunId !== null) return begunId ? getCloudAppConversationStartTask(begunId, backend) : null;
  // Has to be written before the request: otherwise a page closed while waiting would leave no
  // trace, and the next would start a second child. It also stays when create rejects.
  writeBrowserStorage("localStorage", storageKey, "");
  const created = await create();
  writeBrowserStorage("localStorage", storageKey, created.id);
  return created;
}

/** Gives up after a while, or when the cloud no longer tells: the child may come up all the same. */
async function waitForCloudStartTask(
  first: AppConversationStartTask,
  backend: Backend,
  pollIntervalMs: number,
): Promise<AppConversationStartTask> {
  const deadline = Date.now() + START_TIMEOUT_MS;
  let task = first;
  // A resumed task that already has its conversation or has failed skips the loop. The deadline is
  // checked before each wait, so the last round may run a little past it.
  while (!task.app_conversation_id && task.status !== "ERROR" && Date.now() < deadline) {
    await new Promise((resolve) => setTimeout(resolve, pollIntervalMs));
    // A failed poll ends the waiting with the last known task, and doesn't turn a start that may
    // succeed into an error.
    const next = await getCloudAppConversationStartTask(task.id, backend).catch(() => null);
    if (!next) break;
    task = next;
  }
  return task;
}

/**
 * Undefined leaves the addition out of the request. A failed list of meta profiles counts as none
 * being active, while failing settings reject the launch.
 */
async function readRouterInstruction(): Promise<string | undefined> {
  const settings = await SettingsService.getSettings();
  if (!settings.run_router_at_conversation_start) return undefined;
  const routers = await MetaProfilesService.listMetaProfiles().catch(() => null);
  return buildRouterAtStartSystemSuffix(true, Boolean(routers?.active_meta_profile));
}

/** Starts the task in a sandbox of its own, also while an agent server is the active backend. */
export async function launchCloudChildConversation(
  { task, title, repository, branch }: ChildConversationParams,
  call: Omit<LaunchCall, "queryClient">,
  pollIntervalMs = START_POLL_INTERVAL_MS,
) {
  const backend = findUsableCloudBackend();
  if (!backend) {
    return toLaunchError(
      "No Velquin Cloud backend is connected in Agent Tavrel.",
      'Ask the user to connect Velquin Cloud from the backend picker, then call this tool again — or relaunch now with target="local".',
    );
  }

  // A named repository shuts out the parent's metadata altogether, because the parent's git
  // provider need not be the one that hosts it. With "c/d" named, git_provider is null.
  const stored = repository ? null : getStoredConversationMetadata(call.parentId);
  const instruction = await readRouterInstruction();
  // The branch comes from the call alone, even when the repository is the parent's.
  const request = {
    initial_message: { role: "user" as const, content: [{ type: "text" as const, text: task }] },
    title,
    selected_repository: repository ?? stored?.selected_repository ?? null,
    selected_branch: branch,
    git_provider: stored?.git_provider ?? null,
    ...(stored?.git_provider_id != null && { git_provider_id: stored.git_provider_id }),
    parent_conversation_id: null,
    ...(instruction && { agent_launch_additions: { system_message_suffix_append: instruction } }),
  };
  const created = await beginStart(getCloudStartKey(call), backend, () =>
    createCloudAppConversation(request, backend),
  );
  if (!created) {
    return toLaunchError(
      "Velquin Cloud's answer to the start was lost.",
      "It may be running all the same. Ask the user to look for it in Velquin Cloud before you launch it again.",
    );
  }
  const started = await waitForCloudStartTask(created, backend, pollIntervalMs);
  if (started.status === "ERROR") {
    return toLaunchError(
      started.detail || "The Cloud conversation failed to start.",
      'The Cloud sandbox could not be provisioned. Report this to the user; you can retry, or fall back to target="local".',
    );
  }

  // Missing when the wait ended early. The result is still "launched", with a null url, and
  // start_task_id names the task.
  const id = started.app_conversation_id ?? undefined;
  // Slashes at the end of the host are cut, so that the path doesn't begin with two.
  const site = `${backend.host.replace(/\/+$/, "")}/tavrel`;
  return {
    status: "launched",
    target: "cloud",
    conversation_id: id,
    url: id ? `${site}/conversations/${encodePathSegment(id)}` : null,
    initial_status: started.status,
    title,
    start_task_id: started.id,
    backend: backend.name,
    parent_link: false,
    parent_link_note:
      "This conversation runs on the local agent server, so Velquin Cloud has no parent to link the child to.",
  } as const;
}
