/*
 * Reads single files, whole archives and hooks of a conversation, from the cloud or from an agent
 * server, whichever is active. A file read normalises the requested path, or else the plan's, and
 * checks it against the working directory before a client gets it. That directory is a constant on
 * a cloud and is looked up for an agent server. Hooks come from a local backend or not at all.
 */
import { FileClient } from "@velquin/agent-server-client";
import {
  emptyHooksResponse,
  type HooksResponse,
  toHooksResponse,
} from "#/api/agent-server-adapter/hooks-response.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import {
  getActiveBackend,
  getEffectiveLocalBackend,
} from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  downloadCloudConversation,
  readCloudConversationFile,
} from "#/api/cloud/conversation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { resolveConversationHooksProjectDir } from "#/api/conversation-workspace.ts";
import { HooksService } from "#/api/hooks-service.ts";
import { buildPlanPath } from "#/utils/conversations/plan-file.ts";
import { resolveConversationWorkingDir } from "./read-conversations.ts";

const CLOUD_WORKING_DIR = "/workspace/project";

/** With forward slashes and without detours; null for a relative path, or one that leaves its root. */
function normalizeAbsolutePath(path: string): string | null {
  // `C:\repo\a.txt` gives the root `C:/` and the rest `repo/a.txt`. A relative path doesn't match,
  // so both stay undefined.
  const [, root, rest] = /^((?:[a-z]:)?\/)(.*)$/is.exec(path.replaceAll("\\", "/")) ?? [];
  if (root === undefined || rest === undefined) return null;
  const parts: string[] = [];
  for (const part of rest.split("/")) {
    if (part === "..") {
      // `/app/../etc` drops `app` and goes on; `/../app` has nothing to drop and is refused, not
      // clamped to the root.
      if (parts.pop() === undefined) return null;
    } else if (part !== "" && part !== ".") {
      parts.push(part);
    }
  }
  return root + parts.join("/");
}

export function requirePathInsideDirectory(path: string, directory: string): string {
  const file = normalizeAbsolutePath(path);
  const base = normalizeAbsolutePath(directory);
  // The added slash keeps `/app-2/a` out of `/app`. The root `/` already ends in one, and a second
  // would match no normalised path.
  const isInside =
    file !== null &&
    base !== null &&
    (file === base || file.startsWith(base.endsWith("/") ? base : `${base}/`));
  if (!isInside) throw new Error("Conversation file path must stay inside the workspace");
  return file;
}

/** The plan when no file is named. */
export async function readConversationFile(
  conversationId: string,
  filePath?: string,
): Promise<string> {
  const findFile = (workingDir: string) =>
    requirePathInsideDirectory(filePath ?? buildPlanPath(workingDir), workingDir);
  if (isCloudActive()) {
    return readCloudConversationFile(conversationId, findFile(CLOUD_WORKING_DIR));
  }
  // Fixed before the wait for the working directory, so a switch of backend in between doesn't
  // change which server the file is read from.
  const connection = getAgentServerClientOptions({ conversationId });
  const workingDir = await resolveConversationWorkingDir(conversationId);
  return new FileClient({ ...connection, workingDir }).downloadTextFile(findFile(workingDir));
}

/** A ZIP archive. */
export async function downloadConversation(conversationId: string): Promise<Blob> {
  return isCloudActive()
    ? downloadCloudConversation(conversationId)
    : new FileClient(getAgentServerClientOptions()).downloadTrajectory(conversationId);
}

/** Read anew each time, so that the user sees what they have just changed. A cloud tells none. */
export async function getHooks(conversationId?: string | null): Promise<HooksResponse> {
  if (!conversationId || !getEffectiveLocalBackend()) return emptyHooksResponse();
  // Captured before the wait below, so the hooks are asked of the backend that was active when the
  // call began.
  const environment = getActiveBackend();
  const stored = getStoredConversationMetadata(conversationId);
  const projectDir = await resolveConversationHooksProjectDir(
    stored?.selected_workspace,
    stored?.workspace_mode === "docker_container",
  );
  if (projectDir === null) return emptyHooksResponse();
  const hooks = connect(environment, HooksService);
  return toHooksResponse(await hooks.fetchWorkspaceHooks(projectDir));
}
