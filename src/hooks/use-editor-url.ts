/*
 * Finds the address of a conversation's editor in one of two ways, chosen by whether the backend
 * offers sandboxes. The local way asks whether the editor runs, then for its URL, and accepts only
 * one on the configured base path. The cloud way takes the address that the sandbox exposes and
 * adds a token fetched from the runtime. Both hooks give the same shape, and `refetch` resolves to
 * the fresh URL, or to null without a usable one.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import {
  rewriteLocalhostEditorUrl,
  withEditorToken,
} from "#/api/conversation-service/conversation-editor.ts";
import { CurrentConversation } from "#/api/current-conversation.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudSandbox } from "#/hooks/cloud/use-cloud-sandbox.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import {
  getEditorBasePath,
  isEditorUrlOnBasePath,
} from "#/utils/conversations/editor-base-path.ts";
import { CONVERSATION_QUERY_KEYS } from "./query-keys.ts";
import { useConversationId } from "./use-conversation-id.ts";
import { useIsRuntimeReady } from "./use-is-runtime-ready.ts";

type EditorUrl = {
  url: string | null;
  isLoading: boolean;
  /** The conversation has no editor, or has not told of one yet. */
  isUnavailable: boolean;
  /** Asks again. */
  refetch: () => Promise<string | null>;
};

/** The editor's name among the addresses that a sandbox exposes. */
const EDITOR_EXPOSED_URL_NAME = "VSCODE";

/**
 * `scope` goes into the query keys, so a change of runtime URL or session key leads to new queries
 * instead of old answers.
 */
function useConversationEditor() {
  const active = useActiveBackend();
  const { conversationId } = useConversationId();
  const { data: record } = useConversationRecord();
  const { conversation_url: conversationUrl, session_api_key: sessionApiKey } = record ?? {};
  return {
    service: connect(active, AgentServerConversationService),
    conversationId,
    conversationUrl,
    sessionApiKey,
    sandboxId: record?.sandbox_id ?? null,
    scope: [conversationId, conversationUrl, sessionApiKey],
  };
}

/** The editor that this page's own server passes on. */
function useLocalEditorUrl(isLocal: boolean): EditorUrl {
  const { service, conversationId, conversationUrl, sessionApiKey, scope } =
    useConversationEditor();
  const basePath = getEditorBasePath();
  const isRuntimeReady = useIsRuntimeReady();
  const canAsk = isLocal && basePath !== null && isRuntimeReady;

  const status = useQuery({
    queryKey: ["unified", "vscode_status", "local", ...scope],
    queryFn: () => service.getVSCodeStatus(conversationUrl, sessionApiKey),
    enabled: canAsk,
    refetchOnMount: "always",
  });
  const isRunning = status.data?.enabled === true && status.data.running;
  const address = useQuery({
    queryKey: [...CONVERSATION_QUERY_KEYS.editorAddress, "local", ...scope],
    async queryFn() {
      // If the first service fails, the second is asked within the same attempt; only when both
      // fail does the query count a failure and retry.
      const { vscode_url } = await service
        .getVSCodeUrl(conversationId, conversationUrl, sessionApiKey)
        .catch(() => CurrentConversation.getVSCodeUrl(conversationId));
      return rewriteLocalhostEditorUrl(vscode_url);
    },
    enabled: canAsk && isRunning,
    refetchOnMount: "always",
    retry: 3,
  });

  const isOurs = (url: string | null | undefined): url is string =>
    Boolean(url && basePath && isEditorUrlOnBasePath(url, basePath));
  const keepOurs = (url: string | null | undefined) => (isOurs(url) ? url : null);
  // A status query that is disabled or unanswered is pending, so the editor counts as unavailable
  // until the status is known. A failed status query is neither pending nor successful, and
  // doesn't set the flag.
  return {
    url: keepOurs(address.data),
    isLoading: status.isLoading || address.isLoading,
    isUnavailable:
      basePath === null ||
      status.isPending ||
      (status.isSuccess && !isRunning) ||
      (address.isSuccess && !isOurs(address.data)),
    // `refetch` runs even when the query is disabled, and its answer passes the same base path
    // check.
    refetch: async () => keepOurs((await address.refetch()).data),
  };
}

/** The editor in the conversation's sandbox. */
function useCloudEditorUrl(isCloud: boolean): EditorUrl {
  const { service, conversationUrl, sessionApiKey, sandboxId, scope } = useConversationEditor();
  const sandbox = useCloudSandbox(isCloud ? sandboxId : null);
  const findAddress = (data: typeof sandbox.data) =>
    data?.exposed_urls?.find(({ name }) => name === EDITOR_EXPOSED_URL_NAME)?.url;
  const address = findAddress(sandbox.data);
  const isRunning = sandbox.data?.status === "RUNNING";
  const token = useQuery({
    queryKey: ["unified", "vscode_token", "cloud", ...scope],
    queryFn() {
      // `enabled` rules this out for automatic fetches, but a manual `refetch` ignores `enabled`
      // and can get here.
      if (!conversationUrl || !sessionApiKey) throw new Error("No runtime connection details");
      return service.getVSCodeEditorToken(conversationUrl, sessionApiKey);
    },
    enabled: isRunning && Boolean(address && conversationUrl && sessionApiKey),
    refetchOnMount: "always",
  });

  const buildUrl = (base: string | undefined, key: string | null | undefined) =>
    base ? rewriteLocalhostEditorUrl(withEditorToken(base, key)) : null;
  const url = buildUrl(address, token.data);
  // An address without its token isn't ready yet, so it isn't reported as unavailable. A running
  // sandbox that exposes no editor address is ready at once, with a null `url`.
  const isReady = sandbox.isSuccess && (!address || token.isSuccess);
  return {
    url,
    isLoading: sandbox.isLoading || token.isLoading,
    isUnavailable: isReady && isRunning && !url,
    // The sandbox comes first, as its address may have changed; without one, no token is asked
    // for.
    async refetch() {
      const fresh = findAddress((await sandbox.refetch()).data);
      return fresh ? buildUrl(fresh, (await token.refetch()).data) : null;
    },
  };
}

/** Where the open conversation's workspace can be edited in a window of its own. */
export function useEditorUrl(): EditorUrl {
  const isCloud = offers(useActiveBackend().backend, "sandboxes");
  // Hooks must run in the same order on every render, so both are called and the flag keeps the
  // unused one from asking.
  const local = useLocalEditorUrl(!isCloud);
  const cloud = useCloudEditorUrl(isCloud);
  return isCloud ? cloud : local;
}
