import type { PluginSource } from "@velquin/agent-server-client";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import type {
  AppConversation,
  RepositorySelection,
  WorkspaceMode,
} from "#/types/app-conversation.ts";

export type PluginCoordinates = {
  source: string;
  ref: string | null;
  repo_path: string | null;
  /** Of a plugin that was installed. */
  name?: string;
};

/** What the browser remembers of a conversation because its backend may not. */
export type StoredConversationMetadata = Partial<
  RepositorySelection & Pick<AppConversation, "selected_workspace" | "active_profile">
> & {
  workspace_mode?: WorkspaceMode;
  /** When `active_profile` was last noted. */
  stamped_at?: string;
  local_planning_conversation_id?: string;
  /** Those that the conversation began with. */
  plugins?: PluginCoordinates[];
};

const METADATA_STORAGE_KEY = "velquin-agent-server-conversation-metadata";

type AllMetadata = ReadonlyMap<string, StoredConversationMetadata>;

let lastRead: { text: string | null; all: AllMetadata } = { text: null, all: new Map() };

/** One map for the conversations of all backends. A list asks once for each of its rows. */
function readAll(): AllMetadata {
  const text = readBrowserStorage("localStorage", METADATA_STORAGE_KEY);
  if (text !== lastRead.text) {
    const stored = parseStoredJson(text);
    const entries = isRecord(stored) ? Object.entries(stored) : [];
    lastRead = { text, all: new Map(entries as [string, StoredConversationMetadata][]) };
  }
  return lastRead.all;
}

function writeAll(all: AllMetadata): boolean {
  const text = all.size > 0 ? JSON.stringify(Object.fromEntries(all)) : null;
  return writeBrowserStorage("localStorage", METADATA_STORAGE_KEY, text);
}

export function getStoredConversationMetadata(
  conversationId: string,
): StoredConversationMetadata | null {
  return readAll().get(conversationId) ?? null;
}

/**
 * Replaces all that was known of the conversation.
 *
 * The changes below answer false, and tell the console, when the browser's storage is full or turned
 * off. What happened on the server has happened all the same, so most callers just go on.
 */
export function setStoredConversationMetadata(
  conversationId: string,
  metadata: StoredConversationMetadata,
): boolean {
  return writeAll(new Map(readAll()).set(conversationId, metadata));
}

export function mergeStoredConversationMetadata(
  conversationId: string,
  patch: StoredConversationMetadata,
): boolean {
  return setStoredConversationMetadata(conversationId, {
    selected_repository: null,
    selected_branch: null,
    git_provider: null,
    ...getStoredConversationMetadata(conversationId),
    ...patch,
  });
}

export function removeStoredConversationMetadata(conversationId: string): boolean {
  const all = new Map(readAll());
  return all.delete(conversationId) ? writeAll(all) : true;
}

export function toPluginCoordinates({ source, ref, repo_path }: PluginSource): PluginCoordinates {
  return { source, ref: ref ?? null, repo_path: repo_path ?? null };
}
