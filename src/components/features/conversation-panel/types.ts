import type { ReactNode } from "react";
import type { AppConversation } from "#/types/app-conversation.ts";

export type { ProjectAction } from "#/hooks/projects/use-turn-into-project.ts";

export type BackendKind = "local" | "cloud";

/** Where a conversation that is started from a folder works. Empty for one that works nowhere. */
export type FolderLaunchTarget = {
  workingDir?: string;
  repository?: { name: string; gitProvider: string; branch?: string };
};

export type ConversationFolder = {
  id: string;
  label: string;
  conversations: AppConversation[];
  /** Missing where no conversation can be started from the folder. */
  launch?: FolderLaunchTarget;
};

export type ConversationThreadNode = {
  conversation: AppConversation;
  children: ConversationThreadNode[];
};

/** Where a row stands: several folders can show the same conversation, and each row has its menu. */
export type RowPlace = { folderId?: string; inPinnedSection?: boolean; isChild?: boolean };

export type RenderConversationRow = (conversation: AppConversation, place?: RowPlace) => ReactNode;

/** What a conversation in the sandbox of another one does with that one's checkout. */
export type SandboxWorkspaceChoice = "new" | "same";
