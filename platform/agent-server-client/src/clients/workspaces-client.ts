/*
 * Lists, adds and deletes saved workspaces and their parents on an agent server. Each method
 * starts its request and hands the promise to `#supported`, which passes the answer through or
 * turns a 404 into an error that names the version needed and the one running. The running version
 * is asked for only after such a 404.
 */
import { HttpError } from "../http/http-error.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { ServerInfo } from "../records/server-info.ts";
import type { Workspace, WorkspaceParent, WorkspacesAnswer } from "../records/workspace.ts";

/**
 * Only fills in the error: a 404 decides that a server is too old, and no versions are compared.
 */
const REQUIRED_VERSION = "1.65.0";

export class UnsupportedAgentServerVersionError extends Error {
  readonly requiredVersion: string;
  readonly actualVersion: string;

  constructor(requiredVersion: string, actualVersion: string) {
    super(`This needs agent server ${requiredVersion} or later, but ${actualVersion} is running.`);
    this.name = "UnsupportedAgentServerVersionError";
    this.requiredVersion = requiredVersion;
    this.actualVersion = actualVersion;
  }
}

/** The folders that the user saved to work in. */
export class WorkspacesClient extends ResourceClient {
  async listWorkspaces() {
    return this.#supported(this.http.get<WorkspacesAnswer>("/api/workspaces"));
  }

  async addWorkspaces(workspaces: Workspace[]) {
    return this.#supported(this.http.post<WorkspacesAnswer>("/api/workspaces", { workspaces }));
  }

  async deleteWorkspace(path: string): Promise<void> {
    return this.#supported(this.http.delete("/api/workspaces", { params: { path } }));
  }

  async addWorkspaceParents(parents: WorkspaceParent[]) {
    return this.#supported(
      this.http.post<WorkspacesAnswer>("/api/workspaces/parents", { parents }),
    );
  }

  async deleteWorkspaceParent(path: string): Promise<void> {
    return this.#supported(this.http.delete("/api/workspaces/parents", { params: { path } }));
  }

  /** These routes name no item, so only a server that lacks them answers 404. */
  async #supported<Answer>(request: Promise<Answer>): Promise<Answer> {
    try {
      // Without `await` the promise would leave the `try` before it rejects, and the `catch` would
      // never see the 404.
      return await request;
    } catch (error) {
      if (!(error instanceof HttpError && error.status === 404)) throw error;
      // If this request fails as well, its own error reaches the caller in place of the version
      // error.
      const { version } = await this.http.get<ServerInfo>("/server_info");
      throw new UnsupportedAgentServerVersionError(REQUIRED_VERSION, version ?? "unknown");
    }
  }
}
