import { FileClient, type HostDirectory, type HostHome } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";

/** Folders of the machine that runs the agent server. */
export const HostFoldersService = {
  async getHome(): Promise<HostHome> {
    return new FileClient(getAgentServerClientOptions()).getHome();
  },

  async searchAllSubdirectories(path: string): Promise<HostDirectory[]> {
    const client = new FileClient(getAgentServerClientOptions());
    const pages: HostDirectory[][] = [];
    const seenPageIds = new Set<string>();
    for (let pageId: string | undefined; ;) {
      const { items, next_page_id } = await client.searchSubdirectories(path, pageId);
      pages.push(items);
      if (!next_page_id) return pages.flat();
      if (seenPageIds.has(next_page_id)) throw new Error("File search returned a repeated page id");
      seenPageIds.add(next_page_id);
      pageId = next_page_id;
    }
  },
};
