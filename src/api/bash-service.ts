import { BashClient, type BashEvent } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import type { ActiveBackend } from "./backend-registry/backend.ts";
import { defineService } from "./connect.ts";

/** The agent server of a sandbox. Null on an agent server, which has run the command itself. */
export type CommandHost = { conversationUrl: string; sessionApiKey: string | null } | null;

const MAX_BASH_OUTPUT_PAGES = 20;

function openClient({ backend }: ActiveBackend, host: CommandHost): BashClient {
  if (backend.kind === "local") return new BashClient(getAgentServerClientOptions(backend));
  if (host) return new BashClient(getAgentServerClientOptions(host));
  throw new Error("On a cloud, commands run in sandboxes: the address of one is missing.");
}

/** Reads what commands have printed that nobody was waiting for. */
export const BashService = defineService((active) => ({
  /** In the order in which it was printed, as far as it isn't endless. */
  async listOutputs(host: CommandHost, commandId: string): Promise<BashEvent[]> {
    const client = openClient(active, host);
    const events: BashEvent[] = [];
    let pageId: string | undefined;
    for (let page = 0; page < MAX_BASH_OUTPUT_PAGES; page += 1) {
      const { items, next_page_id } = await client.searchEvents({
        kind__eq: "BashOutput",
        command_id__eq: commandId,
        sort_order: "TIMESTAMP",
        ...(pageId && { page_id: pageId }),
      });
      events.push(...items.filter(({ kind }) => kind === "BashOutput"));
      if (!next_page_id) break;
      pageId = next_page_id;
    }
    return events;
  },
}));
