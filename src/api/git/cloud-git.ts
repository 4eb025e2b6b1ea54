import type { Page } from "@velquin/agent-server-client";
import { getActiveCloudBackend } from "#/api/cloud/active-cloud-backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";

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

export async function searchCloudGit<Item>(
  kind: "repositories" | "installations" | "branches",
  parameters: Parameters,
): Promise<Page<Item>> {
  const page = await fetchCloudGit<Partial<Page<Item>> | null>(`${kind}/search`, parameters);
  return { items: page?.items ?? [], next_page_id: page?.next_page_id ?? null };
}
