import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";

export class WorkspaceClient extends ResourceClient {
  /**
   * Lets the browser load a conversation's files into frames and images, which can't send a key.
   * Resolves to the address in front of their paths; it ends in "/".
   */
  async startWorkspaceSession(conversationId: string): Promise<string> {
    const files = path`/api/conversations/${conversationId}/workspace/`;
    await this.http.post("/api/auth/workspace-session", undefined, { credentials: "include" });
    return this.http.host + files;
  }
}
