import { FileClient, type HostDirectory, type HostHome } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";

/** Folders of the machine that runs the agent server. */
export const HostFoldersService = {
  async getHome(): Promise<HostHome> {
    return new FileClient(getAgentServerClientOptions()).getHome();
  },

  async searchAllSubdirectories(
    path: string,
    client: Pick<FileClient, "searchSubdirectories"> = new FileClient(
      getAgentServerClientOptions(),
    ),
  ): Promise<HostDirectory[]> {
    const folders: HostDirectory[] = [];
    const seenPageIds = new Set<string>();
    let pageId: string | undefined;
    do {
      const page = await client.searchSubdirectories(path, pageId);
      for (const folder of page.items) folders.push(folder);
      pageId = page.next_page_id ?? undefined;
      if (pageId && seenPageIds.has(pageId)) {
        throw new Error("File search returned a repeated page id");
      }
      if (pageId) seenPageIds.add(pageId);
    } while (pageId);
    return folders;
  },
};
