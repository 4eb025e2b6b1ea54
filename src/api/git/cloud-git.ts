import type { Page } from "@velquin/agent-server-client";
import type { ZodMiniType } from "zod/mini";
import { getActiveCloudBackend } from "#/api/cloud/active-cloud-backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { listOf, orNull } from "#/utils/data/tolerant-schemas.ts";

/** Those that are null or undefined are left out. */
type Parameters = Record<string, string | number | null | undefined>;

export async function fetchCloudGit<Answer>(path: string, parameters: Parameters): Promise<Answer> {
  const given = Object.entries(parameters).flatMap(([name, value]) =>
    value == null ? [] : [[name, String(value)]],
  );
  return callCloudProxy({
    ...getActiveCloudBackend("Cloud git call requires a cloud backend."),
    method: "GET",
    path: `/api/v1/git/${path}?${new URLSearchParams(given)}`,
  });
}

/** Leaves out what is no item of its kind: one that can't be read must not cost the others. */
export async function searchCloudGit<Item>(
  kind: "repositories" | "installations" | "branches",
  itemSchema: ZodMiniType<Item>,
  parameters: Parameters,
): Promise<Page<Item>> {
  const page = await fetchCloudGit<Partial<Page<unknown>> | null>(`${kind}/search`, parameters);
  const items = orNull(listOf(itemSchema)).parse(page?.items);
  return { items: items ?? [], next_page_id: page?.next_page_id ?? null };
}
