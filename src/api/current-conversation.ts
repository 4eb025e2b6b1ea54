import { VSCodeClient } from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getAgentServerClientOptions, getAgentServerWorkingDir } from "./agent-server-config.ts";

let current: AppConversation | null = null;

const getRecord = (conversationId: string) => (current?.id === conversationId ? current : null);

/** The open conversation's record, for code that runs outside of what is rendered. */
export const CurrentConversation = {
  setCurrentConversation(record: AppConversation | null): void {
    current = record;
  },
  getCurrentConversation: (): AppConversation | null => current,

  /** Where the conversation runs, as far as it is the open one. */
  getClientOverrides(conversationId: string) {
    const record = getRecord(conversationId);
    if (!record) return { conversationId };
    const { conversation_url: conversationUrl, session_api_key: sessionApiKey } = record;
    return { conversationId, conversationUrl, sessionApiKey };
  },

  /** The editor's address, without asking any backend for the record. */
  async getVSCodeUrl(
    conversationId: string,
    page: Pick<Location, "origin"> = window.location,
  ): Promise<{ vscode_url: string | null }> {
    const options = getAgentServerClientOptions(
      CurrentConversation.getClientOverrides(conversationId),
    );
    const workspaceDir =
      getRecord(conversationId)?.workspace.working_dir || getAgentServerWorkingDir();
    const client = new VSCodeClient(options);
    return { vscode_url: await client.getUrl({ baseUrl: page.origin, workspaceDir }) };
  },
};
