/*
 * Puts the files of a message into the workspace of a conversation. It finds the workspace, cloud
 * or local, makes its folder an absolute path, lists what is there, chooses free names and uploads
 * in batches. `givenPaths` is shared by all calls on the page, so messages sent close together
 * don't get the same names. The backend that was active at the start is checked again after the
 * waits, so that files don't follow a switch to another one.
 */
import {
  BashClient,
  compactId,
  ConversationClient,
  FileClient,
} from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { getUniqueNames } from "#/utils/conversations/attachments.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { getAgentServerClientOptions, getAgentServerWorkingDir } from "./agent-server-config.ts";
import { resolveAbsoluteAgentServerPath } from "./agent-server-home.ts";
import { getActiveBackend } from "./backend-registry/active-backend-store.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import { getStoredConversationMetadata } from "./conversation-metadata-store.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import {
  type ConversationRuntime,
  resolveCloudConversationRuntime,
} from "./conversation-service/conversation-runtime.ts";
import { requireDirectConversationInfo } from "./conversation-service/direct-conversation-info.ts";
import { batchGetAppConversations } from "./conversation-service/read-conversations.ts";

/**
 * Uploads that run at the same time: twelve files go as 5, 5 and 2.
 */
const UPLOAD_BATCH_SIZE = 5;

export type AttachmentUploadResult = {
  /** Their names in the workspace. */
  uploaded_files: string[];
  skipped_files: { name: string; reason: string }[];
};

type Workspace = ConversationRuntime & { workingDir: string };

async function findCloudWorkspace(
  conversationId: string,
  known: ConversationRuntime,
): Promise<Workspace> {
  const runtime = await resolveCloudConversationRuntime(conversationId, known);
  const client = new ConversationClient(getAgentServerClientOptions(runtime));
  const info = requireDirectConversationInfo(await client.getConversation(conversationId));
  const workingDir = info.workspace?.working_dir;
  if (!workingDir) throw new Error("Conversation workspace is unavailable.");
  return { ...runtime, workingDir };
}

async function findLocalWorkingDir(conversationId: string): Promise<string> {
  const stored = getStoredConversationMetadata(conversationId)?.selected_workspace;
  // Only ids of this form are looked up on the server; any other goes straight to the stored
  // folder or the default.
  if (/^[0-9a-f]{32}$/.test(compactId(conversationId))) {
    const conversations = await batchGetAppConversations([conversationId]).catch((error) => {
      // With a stored folder to fall back on, a failed lookup does no harm. Without one the error
      // must surface, or the files would land in the default folder unnoticed.
      if (stored) return [];
      throw error;
    });
    const workingDir = conversations[0]?.workspace.working_dir;
    if (workingDir) return workingDir;
  }
  return stored || getAgentServerWorkingDir();
}

async function findWorkspace(
  conversationId: string,
  record: AppConversation | null,
): Promise<Workspace> {
  const conversationUrl = record?.conversation_url?.trim();
  const sessionApiKey = record?.session_api_key?.trim();
  // Address and key count only as a pair; when one is missing or blank, neither is used.
  const known = conversationUrl && sessionApiKey ? { conversationUrl, sessionApiKey } : {};
  if (isCloudActive()) return findCloudWorkspace(conversationId, known);
  const workingDir = record?.workspace.working_dir || (await findLocalWorkingDir(conversationId));
  return { ...known, workingDir };
}

/** Empty for a name that leads to a folder. */
function getBaseName({ name }: File): string {
  // Splits at both kinds of slash and skips empty parts: `c:\temp\log` gives `log`, and `a/b/`
  // gives `b`. For `a/.` the last part is a dot, which the next line turns into an empty name.
  const baseName = name.split(/[/\\]/).findLast(Boolean) ?? "";
  return /^\.\.?$/.test(baseName) ? "" : baseName;
}

/** What the folder holds; nothing when it is yet to be made. */
async function listNames(directory: string, workspace: Workspace): Promise<string[]> {
  const client = new BashClient(getAgentServerClientOptions(workspace));
  try {
    // The second command is that of Windows.
    const command = "ls -A || dir /b /a";
    const { exit_code, stdout, stderr } = await client.executeCommand({ command, cwd: directory });
    if (exit_code !== 0) throw new Error(stderr.trim());
    return stdout.split(/\r?\n/);
  } catch (error) {
    if (getHttpStatus(error) === 404) return [];
    // Any other failure must not pass for an empty folder, because names already in use would then
    // look free.
    throw error;
  }
}

/** Where this page has put files, or is about to: a list of names may be older. */
const givenPaths = new Set<string>();

/** Chooses names that are free, and keeps them from the next message. */
async function takeNames(
  files: readonly File[],
  directory: string,
  workspace: Workspace,
): Promise<string[]> {
  const found = await listNames(directory, workspace);
  // From here to the end nothing is awaited, so no other call can choose in between. Of two
  // messages that hold the same old listing, the second sees what the first has taken.
  const given = [...givenPaths]
    .filter((path) => path.startsWith(`${directory}/`))
    .map((path) => path.slice(directory.length + 1));
  const names = getUniqueNames(files.map(getBaseName), [...found, ...given]);
  names.forEach((name) => givenPaths.add(`${directory}/${name}`));
  return names;
}

/** Gives the agent the files. One that fails is left out, with the reason. */
export async function uploadFilesToConversationWorkspace(
  conversationId: string,
  files: readonly File[],
  /** Spares asking for what it tells. */
  conversation?: AppConversation | null,
): Promise<AttachmentUploadResult> {
  const result: AttachmentUploadResult = { uploaded_files: [], skipped_files: [] };
  if (files.length === 0) return result;
  const environment = getActiveBackend();
  // A record of another conversation would send the files to the wrong workspace.
  const record = conversation?.id === conversationId ? conversation : null;
  const workspace = await findWorkspace(conversationId, record);
  assertActiveEnvironment(environment);
  const directory = await resolveAbsoluteAgentServerPath(workspace.workingDir, workspace);
  assertActiveEnvironment(environment);

  const names = await takeNames(files, directory, workspace);
  // `takeNames` returns a name for every file, so that the indexes match. A file without a usable
  // base name gets an empty one here instead, which `upload` refuses.
  const uploads = files.map((file, index) => ({ file, name: getBaseName(file) && names[index] }));
  const upload = async ({ file, name }: (typeof uploads)[number]): Promise<string> => {
    if (!name) throw new Error("Invalid file name");
    const client = new FileClient(getAgentServerClientOptions(workspace));
    const path = `${directory}/${name}`;
    await client.fileUpload(file, path).catch((error: unknown) => {
      // Nothing was stored under this name as far as the page knows, so a later message may have
      // it.
      givenPaths.delete(path);
      throw error;
    });
    return name;
  };

  for (let start = 0; start < uploads.length; start += UPLOAD_BATCH_SIZE) {
    const batch = uploads.slice(start, start + UPLOAD_BATCH_SIZE);
    // A switch of the backend stops the batches still to come; one that has begun runs to its end.
    assertActiveEnvironment(environment);
    // One failure doesn't stop the others, and outcomes keep the order of the batch, so `index`
    // below finds the file that each belongs to.
    const outcomes = await Promise.allSettled(batch.map(upload));
    outcomes.forEach((outcome, index) => {
      if (outcome.status === "fulfilled") result.uploaded_files.push(outcome.value);
      else {
        const reason = getApiErrorMessage(outcome.reason, "Upload failed");
        // Reports the name as the user's file had it, such as `..`, not the one chosen for the
        // workspace.
        result.skipped_files.push({ name: batch[index]?.file.name ?? "", reason });
      }
    });
  }
  return result;
}
