export const LAUNCH_CHILD_CONVERSATION_TOOL_NAME = "launch_child_conversation";

/** Begins the message that tells the agent what became of a launch. The chat hides it. */
export const CHILD_CONVERSATION_RESULT_PREFIX = "[child-conversation] ";

export const CHILD_CONVERSATION_TARGETS = ["local", "cloud"] as const;
export const CHILD_CONVERSATION_ISOLATIONS = ["worktree", "shared"] as const;
