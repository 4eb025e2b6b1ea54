import type { UserMessage } from "@velquin/agent-server-client";
import { vi } from "vitest";
import { chooseRehearsal } from "../../../platform/agent-server/src/choose-rehearsal.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestServer } from "#/api/test-servers/open-test-server.ts";
import {
  createCloudAppConversation,
  getCloudAppConversationStartTask,
} from "./conversation-service.api.ts";

declare global {
  /** The browser of a test that runs in one. */
  var jsdom: { reconfigure: (options: { url: string }) => void };
}

type ReceivedRequest = {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Record<string, string | undefined>;
  body: unknown;
};

/**
 * A page open to the public, whose user has typed the key of the agent server behind it and works
 * with a cloud. Needs a browser around it; ends with the test.
 */
export async function openTestCloud({ orgId = null }: { orgId?: string | null } = {}) {
  const { backend: served } = await openTestAgentServer();
  await chooseRehearsal(served);
  const { address, close } = await openTestServer("cloud", {
    host: served.host,
    apiKey: served.apiKey,
  });

  jsdom.reconfigure({ url: served.host });
  const backend: Backend = {
    id: "cloud",
    name: "Cloud",
    host: address,
    apiKey: "legacy",
    kind: "cloud",
  };
  setRegisteredBackends(() => [served, backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId });

  const control = (method: string, path: string, body?: unknown) =>
    fetch(`${address}/__stand-in/${path}`, { method, body: JSON.stringify(body) });
  return {
    served,
    backend,
    close,
    /** Lays fields over the cloud's memory. */
    setState: (state: Record<string, unknown>) => control("PATCH", "state", state),
    /** Answers the next request to a route in another way. */
    planAnswer: (method: string, path: string, status: number, body?: unknown) =>
      control("POST", "answers", { method, path, status, body }),
    setStartPlan: (plan: Record<string, unknown>) => control("POST", "start-tasks", plan),
    /** Answers in the user's place whether a program may sign in. */
    decideSignIn: (user_code: string, decision: "approve" | "deny" | "expire") =>
      control("POST", "device", { user_code, decision }),
    /** What has come in. */
    getRequests: async (): Promise<ReceivedRequest[]> => {
      const { requests } = await (await control("GET", "requests")).json();
      return requests;
    },
  };
}

/** Starts a conversation on the test's cloud, and gives its id as soon as there is one. */
export async function startCloudConversation(
  title: string | null,
  initial_message: UserMessage | null = null,
): Promise<string> {
  const { id: taskId } = await createCloudAppConversation({
    initial_message,
    title,
    selected_repository: null,
    selected_branch: null,
    git_provider: null,
    parent_conversation_id: null,
  });
  return vi.waitFor(async () => {
    const task = await getCloudAppConversationStartTask(taskId);
    if (!task?.app_conversation_id) throw new Error(task?.status);
    return task.app_conversation_id;
  }, 15_000);
}
