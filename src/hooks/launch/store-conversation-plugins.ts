/*
 * Records in the browser's conversation metadata which plugins a new conversation starts with. The
 * plugins asked for come first, followed by the enabled installed ones that aren't among them. The
 * installed list goes through the query cache of the given backend and organization, and a failed
 * read counts as an empty list, so it can't fail a launch that has already succeeded.
 */
import type { QueryClient } from "@tanstack/react-query";
import type { InstalledPlugin } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import {
  mergeStoredConversationMetadata,
  type PluginCoordinates,
  toPluginCoordinates,
} from "#/api/conversation-metadata-store.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { PLUGIN_LIST_OPTIONS } from "#/hooks/plugins/plugin-list-options.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { pluginReferenceKey } from "#/utils/extensions/plugin-reference.ts";

/** None when the backend can't tell. */
const readInstalledPlugins = (
  queryClient: QueryClient,
  environment: ActiveBackend,
): Promise<InstalledPlugin[]> =>
  queryClient
    .fetchQuery({
      ...PLUGIN_LIST_OPTIONS,
      queryKey: [...PLUGINS_QUERY_KEYS.installed, environment.backend.id, environment.orgId],
      queryFn: () => connect(environment, PluginsService).listInstalledPlugins(),
      retry: false,
      meta: { disableToast: true },
    })
    .catch(() => []);

/**
 * Gives an array of one or none, so that flatMap converts and filters in one go. A plugin that is
 * disabled or has no source is skipped.
 */
const toInstalledCoordinates = (plugin: InstalledPlugin): PluginCoordinates[] =>
  plugin.enabled && plugin.source
    ? [
        {
          source: plugin.source,
          ref: plugin.resolved_ref ?? null,
          repo_path: plugin.repo_path ?? null,
          name: plugin.name,
        },
      ]
    : [];

/** The agent server doesn't tell later which plugins a conversation began with. */
export async function storeConversationPlugins(
  queryClient: QueryClient,
  environment: ActiveBackend,
  conversationId: string,
  asked: LaunchPlugin[] = [],
): Promise<void> {
  const explicit = asked.map(toPluginCoordinates);
  const explicitKeys = new Set(explicit.map(pluginReferenceKey));
  const installed = await readInstalledPlugins(queryClient, environment);
  // Only repeats of an explicit plugin are dropped; two installed ones with the same key would
  // both stay.
  const plugins = [
    ...explicit,
    ...installed
      .flatMap(toInstalledCoordinates)
      .filter((plugin) => !explicitKeys.has(pluginReferenceKey(plugin))),
  ];
  // With nothing to remember, the stored metadata is left as it is.
  if (plugins.length > 0) mergeStoredConversationMetadata(conversationId, { plugins });
}
