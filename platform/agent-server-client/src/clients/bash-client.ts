import { ResourceClient } from "../http/resource-client.ts";
import type { BashCommand, BashEvent, BashEventQuery, BashResult } from "../records/bash.ts";
import type { Page } from "../records/page.ts";

export class BashClient extends ResourceClient {
  async executeCommand(command: BashCommand) {
    return this.http.post<BashResult>("/api/bash/execute_bash_command", command);
  }

  async searchEvents(params: BashEventQuery) {
    return this.http.get<Page<BashEvent>>("/api/bash/events/search", { params });
  }
}
