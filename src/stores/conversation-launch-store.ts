import { create } from "zustand";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import type { AutomationFormSession } from "#/utils/automation-setup/form-session.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import type { GitlabRelayIntent } from "#/utils/git/gitlab-relay.ts";
import { sessionActivityKey, useSessionActivityStore } from "./session-activity-store.ts";

/** A conversation's id while the request that creates it is still on its way. */
export const LAUNCH_ID_PREFIX = "launch-";

/** Whether the id is that of a start, and not yet of a conversation. */
export const isStartId = (id: string): boolean =>
  id.startsWith(LAUNCH_ID_PREFIX) || isTaskConversationId(id);

/** A start that the user made on the home page. Its message waits among the pending ones. */
export type ConversationLaunch = {
  id: string;
  startedAt: number;
  backendId: string;
  orgId: string | null;
  /** What it is called until the conversation has a title: the text of its message. */
  message: string;
  /** For when it fails, and the user tries again. */
  request: CreateConversationRequest;
  gitlabRelay?: GitlabRelayIntent;
  /** The form with which its agent is to help. */
  automationSetupDraft?: AutomationFormSession;
  /** The ready-made automation that is set up, for analytics. */
  automationTemplateId?: string;
  /** What the start has become: a start task's placeholder or the conversation itself. */
  targetId?: string;
  /** The conversation that its start task has become. */
  conversationId?: string;
  /** The list of conversations has shown it, and tells from then on what has become of it. */
  isListed?: boolean;
  error?: string;
};

type ConversationLaunchState = {
  launches: Readonly<Record<string, ConversationLaunch | undefined>>;
  /** Returns the id under which the conversation can be opened at once. */
  begin: (launch: Omit<ConversationLaunch, "id" | "startedAt">) => string;
  update: (id: string, patch: Partial<ConversationLaunch>) => void;
  remove: (id: string) => void;
};

/** Tells the progress of the start, under its own id and under that of what it has become. */
function reportProgress(launch: ConversationLaunch, patch: Partial<ConversationLaunch>): void {
  const { observe, transfer } = useSessionActivityStore.getState();
  const keyOf = (id: string) => sessionActivityKey(launch.backendId, launch.orgId, id);
  if ("error" in patch) observe(keyOf(launch.id), patch.error ? "ERROR" : "WORKING");
  const { targetId } = patch;
  if (!targetId || targetId === launch.targetId) return;
  transfer(keyOf(launch.id), keyOf(targetId));
  if (!isTaskConversationId(targetId)) observe(keyOf(targetId), "READY");
}

/** Lives as long as the page: no other tab knows of these starts. */
export const useConversationLaunchStore = create<ConversationLaunchState>()((set, get) => ({
  launches: {},
  begin(launch) {
    const id = `${LAUNCH_ID_PREFIX}${randomUUID()}`;
    const key = sessionActivityKey(launch.backendId, launch.orgId, id);
    useSessionActivityStore.getState().begin(key, "initialize");
    const entry = { ...launch, id, startedAt: Date.now() };
    set(({ launches }) => ({ launches: { ...launches, [id]: entry } }));
    return id;
  },
  update(id, patch) {
    const launch = get().launches[id];
    if (!launch) return;
    reportProgress(launch, patch);
    const changed: ConversationLaunch = { ...launch, ...patch };
    const fields = Object.keys(patch) as (keyof ConversationLaunch)[];
    if (fields.every((field) => changed[field] === launch[field])) return;
    // It can't be edited any more.
    if (patch.targetId) delete changed.gitlabRelay;
    set(({ launches }) => ({ launches: { ...launches, [id]: changed } }));
  },
  remove: (id) =>
    set((state) => {
      const { [id]: _removed, ...launches } = state.launches;
      return { launches };
    }),
}));
