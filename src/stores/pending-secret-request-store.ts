import { create } from "zustand";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { useSecretRequestDraftStore } from "./secret-request-draft-store.ts";

const STORAGE_KEY = "velquin-pending-secret-requests";

/** A secret that an agent has asked for, until the user has saved it or declined. */
export type SecretRequest = {
  conversationId: string;
  toolCallId: string;
  /** What the agent would like it to be called. */
  name: string;
  reason: string | null;
};

type PendingSecretRequestState = {
  /** The oldest first. */
  requests: readonly SecretRequest[];
  enqueue: (request: SecretRequest) => void;
  dismiss: (toolCallId: string) => void;
};

const isSecretRequest = (value: unknown): value is SecretRequest =>
  isRecord(value) &&
  [value.conversationId, value.toolCallId, value.name, value.reason ?? ""].every(
    (field) => typeof field === "string",
  );

function readRequests(text: string | null): SecretRequest[] {
  const stored = parseStoredJson(text);
  const requests = isRecord(stored) ? stored.requests : null;
  return Array.isArray(requests) ? requests.filter(isSecretRequest) : [];
}

export const usePendingSecretRequestStore = create<PendingSecretRequestState>()((set, get) => {
  const change = (requests: readonly SecretRequest[]) => {
    set({ requests });
    writeBrowserStorage("localStorage", STORAGE_KEY, JSON.stringify({ requests }));
  };
  return {
    requests: readRequests(readBrowserStorage("localStorage", STORAGE_KEY)),
    enqueue: (request) => change([...get().requests, request]),
    dismiss: (toolCallId) => {
      change(get().requests.filter((request) => request.toolCallId !== toolCallId));
      useSecretRequestDraftStore.getState().clearDraft(toolCallId);
    },
  };
});

// Only one window takes a request up, and the user may look at another one. Listens as long as the
// page lives.
if (typeof window !== "undefined") {
  window.addEventListener("storage", ({ key, newValue }) => {
    if (key !== STORAGE_KEY) return;
    usePendingSecretRequestStore.setState({ requests: readRequests(newValue) });
  });
}
