/*
 * Asks the agent server for its home folder and for the subfolders of a path, with client options
 * read anew at each call. The search follows the page ids until none is left and returns the pages
 * as one flat list.
 */
import {
  FileClient,
  type HostDirectory,
  type HostHome,
  type Page,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";

/** Folders of the machine that runs the agent server. */
export const HostFoldersService = {
  async getHome(): Promise<HostHome> {
    return new FileClient(getAgentServerClientOptions()).getHome();
  },

  async searchAllSubdirectories(path: string): Promise<HostDirectory[]> {
    const client = new FileClient(getAgentServerClientOptions());
    const pages: HostDirectory[][] = [];
    const seenPageIds = new Set<string | null>();
    let pageId: string | null = null;
    do {
      const page: Page<HostDirectory> = await client.searchSubdirectories(
        path,
        pageId ?? undefined,
      );
      pages.push(page.items);
      pageId = page.next_page_id;
      // With next ids "2", "3", null the loop makes three requests. An id met twice would repeat
      // forever, so it throws and the pages gathered so far are dropped.
      if (seenPageIds.has(pageId)) throw new Error("File search returned a repeated page id");
      seenPageIds.add(pageId);
    } while (pageId);
    return pages.flat();
  },
};
