import { BashClient, WorkspaceClient } from "@velquin/agent-server-client";
import { type ClientOverrides, getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { FileDiscoveryOptions } from "./file-discovery-options.ts";
import {
  buildFindCommand,
  buildWindowsDirCommand,
  type FileList,
  isWindowsPath,
  parseFileList,
  parseWindowsFileList,
} from "./file-list-command.ts";

/** Where a conversation's agent server is, and its key. */
export type ConversationServer = Pick<
  ClientOverrides,
  "conversationId" | "conversationUrl" | "sessionApiKey"
>;

const LISTING_TIMEOUT_SECONDS = 30;

/** What the agent server of a conversation tells of its workspace. */
export const AgentServerRuntimeService = {
  async listFiles(
    conversation: ConversationServer,
    workingDir: string,
    options: FileDiscoveryOptions,
  ): Promise<FileList> {
    const isWindows = isWindowsPath(workingDir);
    const client = new BashClient(getAgentServerClientOptions(conversation));
    const { exit_code, stdout, stderr } = await client.executeCommand({
      command: isWindows ? buildWindowsDirCommand(options, workingDir) : buildFindCommand(options),
      cwd: workingDir,
      timeout: LISTING_TIMEOUT_SECONDS,
    });
    if (exit_code !== 0) throw new Error(stderr.trim() || "Failed to list workspace files");
    return isWindows
      ? parseWindowsFileList(stdout, workingDir, options)
      : parseFileList(stdout, options.maxFiles);
  },

  /**
   * Lets the browser read the conversation's files, also in frames and images. Resolves to the address
   * in front of their paths, which ends in "/".
   */
  async startWorkspaceSession(conversation: ConversationServer & { conversationId: string }) {
    const client = new WorkspaceClient(getAgentServerClientOptions(conversation));
    return client.startWorkspaceSession(conversation.conversationId);
  },
};
