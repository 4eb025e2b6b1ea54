import type { Page } from "@velquin/agent-server-client";
import { ApiError } from "./route.ts";

/** The page that the query asks for. One that begins with an unknown item is the first one. */
export function pageFrom<Item extends { id: string }>(
  items: readonly Item[],
  query: URLSearchParams,
  usualLimit: number,
): Page<Item> {
  const pageId = query.get("page_id");
  const start = pageId
    ? Math.max(
        0,
        items.findIndex(({ id }) => id === pageId),
      )
    : 0;
  const end = start + limitOf(query, usualLimit);
  return { items: items.slice(start, end), next_page_id: items[end]?.id ?? null };
}

export function limitOf(query: URLSearchParams, usualLimit: number): number {
  const limit = Number(query.get("limit") ?? usualLimit);
  if (Number.isInteger(limit) && limit > 0) return limit;
  throw new ApiError(400, "The limit is a whole number above 0.");
}
