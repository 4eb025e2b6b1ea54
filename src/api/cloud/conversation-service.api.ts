import type { Page } from "@velquin/agent-server-client";
import {
  getActiveBackend,
  getRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend, Backend } from "#/api/backend-registry/backend.ts";
import { AGENT_TAVREL_CLIENT_HEADERS } from "#/api/client-source.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import type {
  AppConversation,
  AppConversationStartRequest,
  AppConversationStartTask,
} from "#/types/app-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy, type CloudProxyRequest } from "./proxy.ts";

const CONVERSATIONS_PATH = "/api/v1/app-conversations";

function call<Answer>(
  request: CloudProxyRequest,
  /** Absent: the active backend with its organisation. */
  target: Pick<CloudProxyRequest, "backend" | "orgId"> = getActiveCloudBackend(
    "Cloud conversations call requires a cloud backend.",
  ),
): Promise<Answer> {
  return callCloudProxy({ ...request, ...target });
}

const conversationPath = (id: string) => `${CONVERSATIONS_PATH}/${encodePathSegment(id)}`;

/** The cloud may not know the repository of a conversation; the browser may. */
export function overlayStoredRepoSelection<Conversation extends AppConversation | null>(
  conversation: Conversation,
): Conversation {
  const stored = conversation?.id ? getStoredConversationMetadata(conversation.id) : null;
  if (!conversation || !stored) return conversation;
  const { selected_repository, selected_branch, git_provider, selected_workspace } = conversation;
  // The id belongs to the repository, and so comes from where that does.
  const { git_provider_id } = selected_repository ? conversation : stored;
  return {
    ...conversation,
    selected_repository: selected_repository ?? stored.selected_repository ?? null,
    selected_branch: selected_branch ?? stored.selected_branch ?? null,
    git_provider: git_provider ?? stored.git_provider ?? null,
    git_provider_id: git_provider_id ?? null,
    selected_workspace: selected_workspace ?? stored.selected_workspace ?? null,
  };
}

export async function searchCloudConversations(
  limit = 20,
  pageId?: string | null,
): Promise<Page<AppConversation>> {
  const query = new URLSearchParams({
    limit: String(limit),
    ...(pageId && { page_id: pageId }),
    sort_order: "UPDATED_AT_DESC",
  });
  const page = await call<Partial<Page<AppConversation>>>({
    method: "GET",
    path: `${CONVERSATIONS_PATH}/search?${query}`,
  });
  return {
    items: (page.items ?? []).map(overlayStoredRepoSelection),
    next_page_id: page.next_page_id ?? null,
  };
}

/** What members of an organisation may read of a conversation that one of them shares. */
export type SharedConversationSummary = Pick<
  AppConversation,
  | "id"
  | "title"
  | "created_by_user_id"
  | "selected_repository"
  | "selected_branch"
  | "git_provider"
  | "tags"
  | "llm_model"
  | "metrics"
  | "pr_number"
  | "created_at"
  | "updated_at"
  | "sub_conversation_ids"
  | "parent_conversation_id"
>;

export async function searchSharedConversations({
  limit = 20,
  pageId,
}: { limit?: number; pageId?: string | null } = {}): Promise<Page<SharedConversationSummary>> {
  const active = getActiveCloudBackend("Shared conversation calls require a cloud backend.");
  const query = new URLSearchParams({
    limit: String(limit),
    ...(pageId && { page_id: pageId }),
  });
  const page = await call<Partial<Page<SharedConversationSummary>>>(
    { method: "GET", path: `/api/shared-conversations/search?${query}` },
    active,
  );
  return { items: page.items ?? [], next_page_id: page.next_page_id ?? null };
}

/** In the order of the ids, with null for a conversation that the cloud doesn't know. */
export async function batchGetCloudConversations(
  ids: string[],
): Promise<(AppConversation | null)[]> {
  if (ids.length === 0) return [];
  const query = new URLSearchParams(ids.map((id) => ["ids", id]));
  const conversations = await call<(AppConversation | null)[] | null>({
    method: "GET",
    path: `${CONVERSATIONS_PATH}?${query}`,
  });
  return (conversations ?? []).map(overlayStoredRepoSelection);
}

export async function createCloudAppConversation(
  request: AppConversationStartRequest,
  backend?: Backend,
): Promise<AppConversationStartTask> {
  return call(
    {
      method: "POST",
      path: CONVERSATIONS_PATH,
      body: request,
      headers: AGENT_TAVREL_CLIENT_HEADERS,
    },
    backend && { backend },
  );
}

/** Null when the cloud doesn't know the task. */
export async function getCloudAppConversationStartTask(
  taskId: string,
  backend?: Backend,
): Promise<AppConversationStartTask | null> {
  const query = new URLSearchParams({ ids: taskId });
  const tasks = await call<AppConversationStartTask[] | null>(
    { method: "GET", path: `${CONVERSATIONS_PATH}/start-tasks?${query}` },
    backend && { backend },
  );
  const task = tasks?.[0];
  return task ? { ...task, request: task.request ?? {} } : null;
}

function patchConversation(id: string, change: Record<string, unknown>): Promise<AppConversation> {
  return call({ method: "PATCH", path: conversationPath(id), body: change });
}

export async function updateCloudConversationTitle(
  id: string,
  title: string,
): Promise<AppConversation> {
  return patchConversation(id, { title });
}

export async function updateCloudConversationPublicFlag(
  id: string,
  isPublic: boolean,
): Promise<AppConversation> {
  return patchConversation(id, { public: isPublic });
}

/** Merged into the tags; null removes one. The cloud refuses the tags that only it sets. */
export async function updateCloudConversationTags(
  id: string,
  tags: Record<string, string | null>,
): Promise<AppConversation> {
  return overlayStoredRepoSelection(await patchConversation(id, { tags }));
}

/** Only notes the repository down: the agent has to be asked to clone it. */
export async function updateCloudConversationRepository(
  id: string,
  repository: string | null,
  branch: string | null,
  gitProvider: string | null,
  gitProviderId?: number | null,
): Promise<AppConversation> {
  return patchConversation(id, {
    selected_repository: repository,
    selected_branch: branch,
    git_provider: gitProvider,
    ...(gitProviderId != null && { git_provider_id: gitProviderId }),
  });
}

/** The text comes as it is or as a JSON string; a file that holds JSON must not be parsed. */
function readFileAnswer(answer: string): string {
  try {
    const value: unknown = JSON.parse(answer);
    if (typeof value === "string") return value;
    return value === null ? "" : answer;
  } catch {
    return answer;
  }
}

function filePath(id: string, file: string): string {
  return `${conversationPath(id)}/file?${new URLSearchParams({ file_path: file })}`;
}

export async function readCloudConversationFile(id: string, file: string): Promise<string> {
  const path = filePath(id, file);
  return readFileAnswer(await call({ method: "GET", path, responseType: "text" }));
}

/** For pictures and the like. An older cloud answers with what is left of them as text. */
export async function readCloudConversationFileBytes(
  id: string,
  file: string,
): Promise<ArrayBuffer> {
  return call({ method: "GET", path: filePath(id, file), responseType: "arrayBuffer" });
}

export async function listCloudConversationFiles(id: string, directory: string): Promise<string[]> {
  const query = new URLSearchParams({ path: directory });
  const files = await call({ method: "GET", path: `${conversationPath(id)}/files?${query}` });
  return Array.isArray(files) ? files : [];
}

/** A ZIP archive. */
export async function downloadCloudConversation(id: string): Promise<Blob> {
  return call({ method: "GET", path: `${conversationPath(id)}/download`, responseType: "blob" });
}

export async function deleteCloudConversation(
  id: string,
  /** Where the user asked for it. */
  scope?: ActiveBackend,
): Promise<void> {
  await call({ method: "DELETE", path: conversationPath(id) }, scope);
}

function controlSandbox(id: string, action: "pause" | "resume"): Promise<void> {
  return call({ method: "POST", path: `/api/v1/sandboxes/${encodePathSegment(id)}/${action}` });
}

export async function pauseCloudSandbox(id: string): Promise<void> {
  await controlSandbox(id, "pause");
}

export async function resumeCloudSandbox(id: string): Promise<void> {
  await controlSandbox(id, "resume");
}

/** Where a cloud conversation can be started, also while an agent server is active. */
export function findUsableCloudBackend(): Backend | null {
  const { backend } = getActiveBackend();
  if (backend.kind === "cloud") return backend;
  return getRegisteredBackends().find(({ kind, apiKey }) => kind === "cloud" && apiKey) ?? null;
}
