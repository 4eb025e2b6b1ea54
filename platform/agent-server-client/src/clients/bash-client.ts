import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  BashCommand,
  BashCommandState,
  BashEvent,
  BashEventQuery,
  BashResult,
  StartedBashCommand,
} from "../records/bash.ts";
import type { Page } from "../records/page.ts";

export class BashClient extends ResourceClient {
  async executeCommand(command: BashCommand) {
    return this.http.post<BashResult>("/api/bash/execute_bash_command", command);
  }

  /** A second start with the same id starts nothing, and tells how the first one stands. */
  async startCommand(command: StartedBashCommand) {
    return this.http.post<BashCommandState>("/api/bash/commands", command);
  }

  async getCommand(commandId: string) {
    return this.http.get<BashCommandState>(path`/api/bash/commands/${commandId}`);
  }

  /** Ends it with all that it has started. */
  async stopCommand(commandId: string) {
    return this.http.post<BashCommandState>(path`/api/bash/commands/${commandId}/stop`);
  }

  async searchEvents(params: BashEventQuery) {
    return this.http.get<Page<BashEvent>>("/api/bash/events/search", { params });
  }
}
