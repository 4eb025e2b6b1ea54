import type { Page } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "./proxy.ts";

/** Reads a list to its end, where the cloud names no next page. */
export async function fetchAllPages<Item>(target: ActiveBackend, path: string): Promise<Item[]> {
  const items: Item[] = [];
  const readPageIds = new Set<string>();
  // The first page has no id, and neither has the one after the last.
  let pageId = "";
  do {
    // Whoever works with half of a list takes what is missing for deleted.
    if (readPageIds.has(pageId)) {
      throw new Error("The cloud sent the same page of a list twice. Try again later.");
    }
    readPageIds.add(pageId);
    const query = new URLSearchParams({ limit: "100", ...(pageId && { page_id: pageId }) });
    const page = await callCloudProxy<Partial<Page<Item>>>({
      ...target,
      method: "GET",
      path: `${path}?${query}`,
    });
    items.push(...(page.items ?? []));
    pageId = page.next_page_id ?? "";
  } while (pageId);
  return items;
}
