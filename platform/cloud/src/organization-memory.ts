import { AsyncLocalStorage } from "node:async_hooks";
import type { TavrelExtension } from "@velquin/agent-server-client";
import type { StateFile } from "../../server-kit/src/files/state-file.ts";
import {
  storedSettingsSchema,
  type StoredSettings,
} from "../../agent-server/src/settings/stored-settings.ts";
import type { CloudConversation, Sandbox } from "./cloud-conversation.ts";
import type { StartTask } from "./start-task.ts";

/** A cloud keeps what the pages of its members ask for, and runs no programs of apps. */
export type CloudApp = TavrelExtension & { module: Buffer };

/** All that the cloud keeps for one organisation. */
export type OrganizationMemory = {
  id: string;
  settings: StateFile<StoredSettings>;
  secrets: { name: string; value: string; description: string | null }[];
  apps: CloudApp[];
  conversations: Map<string, CloudConversation>;
  sandboxes: Map<string, Sandbox>;
  startTasks: Map<string, StartTask>;
};

const organizationOfRequest = new AsyncLocalStorage<OrganizationMemory>();

export function answerWithin<Answer>(memory: OrganizationMemory, answer: () => Answer): Answer {
  return organizationOfRequest.run(memory, answer);
}

/** The organisation for which the running request was sent. */
export function currentOrganization(): OrganizationMemory {
  const memory = organizationOfRequest.getStore();
  if (!memory) throw new Error("This route is answered without a sign-in.");
  return memory;
}

/** Lets routes that were written for one owner's settings serve every organisation. */
export const currentSettings: StateFile<StoredSettings> = {
  read: () => currentOrganization().settings.read(),
  update: (change) => currentOrganization().settings.update(change),
};

const FIRST_SETTINGS = {
  agent_settings: {
    agent: "VelquinAgent",
    llm: { model: "velquin/claude-haiku-4-5-20251001", base_url: "" },
    mcp_config: {},
  },
  app_preferences: { language: "en", user_consents_to_analytics: false },
};

export function createOrganizationMemory(id: string): OrganizationMemory {
  return {
    id,
    settings: keepInMemory(storedSettingsSchema.parse(FIRST_SETTINGS)),
    secrets: [],
    apps: [],
    conversations: new Map(),
    sandboxes: new Map(),
    startTasks: new Map(),
  };
}

function keepInMemory<State>(state: State): StateFile<State> {
  return {
    read: () => state,
    update(change) {
      const draft = structuredClone(state);
      const result = change(draft);
      state = draft;
      return result;
    },
  };
}
