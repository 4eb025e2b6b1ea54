// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { storeConversationPlugins } from "./store-conversation-plugins.ts";

test("a plugin that was asked for and is installed too is remembered once", async () => {
  const backend = { id: "home", name: "", host: "http://home", apiKey: "", kind: "local" as const };
  const queryClient = new QueryClient();
  queryClient.setQueryData(
    [...PLUGINS_QUERY_KEYS.installed, backend.id, null],
    [
      { name: "same", enabled: true, source: "github:acme/a", resolved_ref: "v1" },
      { name: "other", enabled: true, source: "github:acme/b", resolved_ref: "v2" },
    ],
  );
  const asked = [{ source: "github:acme/a", ref: "v1" }];
  await storeConversationPlugins(queryClient, { backend, orgId: null }, "begun", asked);

  expect(getStoredConversationMetadata("begun")?.plugins).toEqual([
    { source: "github:acme/a", ref: "v1", repo_path: null },
    { source: "github:acme/b", ref: "v2", repo_path: null, name: "other" },
  ]);
});
