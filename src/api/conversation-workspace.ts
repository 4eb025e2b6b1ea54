import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import {
  buildConversationWorkingDirForBackend,
  getAgentServerClientOptions,
  getWorkspaceRootForBackend,
} from "./agent-server-config.ts";
import { resolveAbsoluteAgentServerPath } from "./agent-server-home.ts";
import {
  getConversationServerInfo,
  supportsDockerConversations,
  usesIsolatedWorkspace,
} from "./conversation-server-info.ts";

const ISOLATED_WORKSPACE_DIR = "/workspace";

export type NewConversationWorkspace = {
  workingDir: string;
  /** The folder whose hooks the conversation runs; null for none. */
  hooksProjectDir: string | null;
  /** The server gives every conversation a container. */
  isolated: boolean;
  /** The start may ask for a container, or for none. */
  runtimeSelectable: boolean;
};

/** Hooks belong to the folder that the user works in, never to a conversation's own. */
async function resolveHooksProjectDir(selectedWorkspace: string | null | undefined) {
  const { host } = getAgentServerClientOptions();
  return resolveAbsoluteAgentServerPath(selectedWorkspace || getWorkspaceRootForBackend(host));
}

/** Where a conversation on the active agent server will work. */
export async function resolveNewConversationWorkspace(options: {
  conversationId: string;
  /** The folder that the user attached. */
  workingDir?: string | null;
  selectedRepository?: string | null;
  parentConversationId?: string | null;
  inContainer: boolean;
}): Promise<NewConversationWorkspace> {
  const { conversationId, selectedRepository, parentConversationId, inContainer } = options;
  const folder = options.workingDir;
  const { host } = getAgentServerClientOptions();
  const info = await getConversationServerInfo();

  if (usesIsolatedWorkspace(info)) {
    // A child is told its parent's directory, which in its own container is the same.
    const isInherited = Boolean(parentConversationId) && folder === ISOLATED_WORKSPACE_DIR;
    if (selectedRepository || (folder && !isInherited)) {
      throw new Error(i18n.t(I18nKey.HOME$ISOLATED_WORKSPACE_NOTICE));
    }
    return {
      workingDir: ISOLATED_WORKSPACE_DIR,
      hooksProjectDir: null,
      isolated: true,
      runtimeSelectable: false,
    };
  }

  return {
    workingDir: await resolveAbsoluteAgentServerPath(
      folder || buildConversationWorkingDirForBackend(conversationId, host),
    ),
    hooksProjectDir: inContainer ? null : await resolveHooksProjectDir(folder),
    isolated: false,
    runtimeSelectable: supportsDockerConversations(info),
  };
}

/** The folder whose hooks an existing conversation runs; null for none. */
export async function resolveConversationHooksProjectDir(
  selectedWorkspace: string | null | undefined,
  inContainer = false,
): Promise<string | null> {
  if (inContainer || usesIsolatedWorkspace(await getConversationServerInfo())) return null;
  return resolveHooksProjectDir(selectedWorkspace);
}
