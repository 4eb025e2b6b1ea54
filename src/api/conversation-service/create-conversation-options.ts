import type { StartConversationOptions } from "#/api/agent-server-adapter/start-conversation-request.ts";
import type { RepositorySelection, WorkspaceMode } from "#/types/app-conversation.ts";

/** Lets a cloud's agent reach a GitLab project through the relay of the user's organisation. */
export type GitLabRelaySelection = {
  project: string;
  access: string;
  gitProviderId?: number;
};

type SharedOptions = Pick<
  StartConversationOptions,
  | "agentProfileId"
  | "agentProfileKind"
  | "approveHooks"
  | "automationSetup"
  | "automationSetupTags"
  | "automationSetupContext"
  | "automationSetupCapabilities"
  | "conversationInstructions"
  | "parentConversationId"
  | "plugins"
>;

type LocalOptions = Pick<
  StartConversationOptions,
  "acpServer" | "profileHasRouter" | "suppressRouterAtStart"
> & {
  conversationId?: string;
  /** The folder to work in. */
  workingDirOverride?: string | null;
  workspaceMode?: WorkspaceMode;
  /** The LLM profile that the agent profile names. */
  agentLlmProfileRef?: string;
  /** The one that runs in its place. */
  agentLlmProfileOverride?: string;
};

type CloudOptions = {
  /** "plan" for a conversation that writes the plan of its parent. */
  agentType?: string;
  /** A sandbox to run in. */
  sandboxId?: string;
  /** The conversation whose sandbox that is, and whether in its workspace or in a new one. */
  sourceConversationId?: string;
  sandboxWorkspace?: string;
  llmProfile?: string;
  /** Both must hold for the first message to be routed. */
  runRouterAtConversationStart?: boolean;
  hasActiveMetaProfile?: boolean;
  gitlabBroker?: GitLabRelaySelection;
};

/** What either kind of backend has no use for, it ignores. */
export type CreateConversationOptions = Partial<SharedOptions> &
  LocalOptions &
  CloudOptions & {
    initialUserMsg?: string;
    metadata?: Partial<RepositorySelection> | null;
  };
