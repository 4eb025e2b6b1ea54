// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { storeConversationPlugins } from "./store-conversation-plugins.ts";

test("an installed plugin is remembered once, also when it has just been installed", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const known = { name: "same", enabled: true, source: "github:acme/a", resolved_ref: "v1" };
  const added = { name: "other", enabled: true, source: "github:acme/b", resolved_ref: "v2" };
  await setFaults({
    method: "GET",
    path: "/api/plugins/installed",
    body: { plugins: [known, added] },
  });
  const queryClient = new QueryClient();
  // The cache holds the older list, under the key that the code reads, while the server already
  // answers with both plugins.
  queryClient.setQueryData([...PLUGINS_QUERY_KEYS.installed, backend.id, null], [known]);
  const begin = async (id: string) => {
    const asked = [{ source: "github:acme/a", ref: "v1" }];
    await storeConversationPlugins(queryClient, { backend, orgId: null }, id, asked);
    return getStoredConversationMetadata(id)?.plugins;
  };

  // It has no name because it comes from the request. The installed twin would bring the name
  // "same", but is left out for having the same source and ref.
  const explicit = { source: "github:acme/a", ref: "v1", repo_path: null };
  expect(await begin("first")).toEqual([explicit]);
  // This matches by the start of the key, so the list of this backend becomes stale too. The
  // second conversation then asks the server and finds "other".
  await queryClient.invalidateQueries({ queryKey: PLUGINS_QUERY_KEYS.installed });
  expect(await begin("second")).toEqual([
    explicit,
    { source: "github:acme/b", ref: "v2", repo_path: null, name: "other" },
  ]);
});
