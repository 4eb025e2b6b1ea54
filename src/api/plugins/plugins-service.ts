import { FileClient, type InstallPluginRequest, PluginsClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { defineService } from "#/api/connect.ts";
import { containsNulByte, MAX_TEXT_BYTES } from "#/api/workspace-files/file-kind.ts";

function onAgentServer({ backend }: ActiveBackend) {
  const options = getAgentServerClientOptions(backend);
  const client = new PluginsClient(options);
  return {
    listInstalledPlugins: async () => (await client.listInstalledPlugins()).plugins ?? [],

    installPlugin: (request: InstallPluginRequest) => client.installPlugin(request),

    setPluginEnabled: (name: string, enabled: boolean) => client.setPluginEnabled(name, enabled),

    uninstallPlugin: (name: string) => client.uninstallPlugin(name),

    /** Updates the installed copy from its source. */
    refreshPlugin: (name: string) => client.refreshPlugin(name),

    /** The plugins that the server knows of, installed or not. */
    async getCatalog() {
      const { plugins, disabled } = await client.getPluginsMarketplace();
      return { plugins: plugins ?? [], disabled: disabled === true };
    },

    /** Those that the user has put into the folders which the agent reads by itself. */
    async getLocalPlugins() {
      const { plugins } = await client.getPlugins({ load_user: true, load_project: false });
      return plugins ?? [];
    },

    /** The text of a plugin's file. Null for what is not written as text, or too long to read. */
    async readFile(folder: string, path: string): Promise<string | null> {
      const file = await new FileClient(options).downloadFile(`${folder}/${path}`);
      if (file.size > MAX_TEXT_BYTES) return null;
      const bytes = new Uint8Array(await file.arrayBuffer());
      return containsNulByte(bytes) ? null : new TextDecoder().decode(bytes);
    },
  };
}

const refuse = (operation: string) => async () => {
  throw new Error(`${operation} is only available on a local backend.`);
};

/** Clouds have no plugins. */
const onCloud = (): ReturnType<typeof onAgentServer> => ({
  listInstalledPlugins: async () => [],
  installPlugin: refuse("Installing plugins"),
  setPluginEnabled: refuse("Enabling and disabling plugins"),
  uninstallPlugin: refuse("Uninstalling plugins"),
  refreshPlugin: refuse("Refreshing plugins"),
  getCatalog: async () => ({ plugins: [], disabled: false }),
  getLocalPlugins: async () => [],
  readFile: refuse("Reading plugin files"),
});

export const PluginsService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud() : onAgentServer(active),
);
