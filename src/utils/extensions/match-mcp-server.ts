import type {
  IntegrationCatalogEntry,
  IntegrationTransport,
} from "@velquin/extensions/integrations";
import { type InstalledMcpServer, toMcpServerName } from "./mcp-config.ts";
import { getMcpConnectionOptions } from "./mcp-connection-options.ts";

/** Leaves out what may differ between two addresses of one server. */
function normalizeAddress(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  return (url ? `${url.protocol}//${url.host}${url.pathname}` : address).replace(/\/+$/, "");
}

/** Also for one of several that were installed under the same name. */
const isNamedAfter = ({ id }: IntegrationCatalogEntry, { name }: InstalledMcpServer): boolean =>
  name.replace(/_\d+$/, "") === toMcpServerName(id);

function isInstalledFrom(
  entry: IntegrationCatalogEntry,
  transport: IntegrationTransport,
  server: InstalledMcpServer,
): boolean {
  if (transport.kind === "stdio") {
    const { command, args } = transport;
    return (
      server.type === "stdio" &&
      server.command === command &&
      args.every((argument, index) => server.args?.[index] === argument)
    );
  }
  if (server.type !== transport.kind) return false;
  if (normalizeAddress(server.url) === normalizeAddress(transport.url)) return true;
  // Whoever runs the service on a server of their own has only the name in common.
  return transport.urlEditable === true && isNamedAfter(entry, server);
}

/** The server that was installed from an entry of the catalogue. */
export function findInstalledEntryMatch(
  entry: IntegrationCatalogEntry,
  servers: readonly InstalledMcpServer[],
): InstalledMcpServer | undefined {
  for (const { transport } of getMcpConnectionOptions(entry)) {
    const match = servers.find((server) => isInstalledFrom(entry, transport, server));
    if (match) return match;
  }
  return undefined;
}

/** The entry that a server was installed from. One that the user has typed by hand can match, too. */
export const findCatalogEntryForServer = (
  server: InstalledMcpServer,
  entries: readonly IntegrationCatalogEntry[],
): IntegrationCatalogEntry | undefined =>
  entries.find((entry) => findInstalledEntryMatch(entry, [server]));
