import type { LaunchPlugin, WorkspaceMode } from "#/types/app-conversation.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import type { GitLabRelaySelection } from "./create-conversation-options.ts";

/** How a screen asks for a new conversation. */
export type CreateConversationRequest = {
  /**
   * What an agent server is to call the conversation. With it, a start whose answer got lost can be
   * asked for again without becoming a second conversation.
   */
  conversationId?: string;
  /** The user's first message. */
  query?: string;
  automationSetup?: boolean;
  automationSetupTags?: ConversationTags;
  automationSetupContext?: string;
  /** A cloud makes them the title. */
  conversationInstructions?: string;
  plugins?: LaunchPlugin[];
  repository?: {
    /** With its owner: "owner/name". */
    name: string;
    gitProvider: string;
    branch?: string;
    gitProviderId?: number | null;
  };
  workingDir?: string;
  workspaceMode?: WorkspaceMode;
  parentConversationId?: string;
  agentType?: string;
  agentProfileId?: string;
  gitlabBroker?: GitLabRelaySelection;
  llmProfile?: string;
  /** An existing sandbox of a cloud. */
  sandboxId?: string;
  /** The conversation whose sandbox that is; only together with the workspace to use there. */
  sourceConversationId?: string;
  sandboxWorkspace?: string;
  suppressRouterAtStart?: boolean;
  /** The screen from which the user starts, for analytics. */
  entryPoint?: string;
};
