/*
 * Keeps one conversation id for each backend, or backend and organisation, in a single JSON object
 * in localStorage. Remembering and forgetting share one read, change and write.
 */
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const STORAGE_KEY = "velquin-last-conversation-by-backend";

function change(backendId: string, orgId: string | null, conversationId: string | null): void {
  const stored = parseStoredJson(readBrowserStorage("localStorage", STORAGE_KEY));
  // What is stored may be damaged: anything but a record counts as empty, and entries without a
  // usable id are dropped at the next write.
  const entries = Object.entries(isRecord(stored) ? stored : {}).filter(([, id]) =>
    isFilledText(id),
  );
  const byBackend = new Map<string, unknown>(entries);
  const key = orgId ? `${backendId}::${orgId}` : backendId;
  // Forgetting a key that isn't there writes nothing.
  if (conversationId) byBackend.set(key, conversationId);
  else if (!byBackend.delete(key)) return;
  writeBrowserStorage("localStorage", STORAGE_KEY, JSON.stringify(Object.fromEntries(byBackend)));
}

/** Where the user was last, for each backend and organisation. */
export const rememberLastConversation = (
  backendId: string,
  orgId: string | null,
  conversationId: string,
): void => change(backendId, orgId, conversationId);

export const forgetLastConversation = (backendId: string, orgId: string | null): void =>
  change(backendId, orgId, null);
