import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { InstalledMcpServer } from "./mcp-config.ts";
import { hideAddressSecrets } from "./hide-address-secrets.ts";

/** What is behind a server, without the secrets that an address can hold. */
export function getMcpServerDetail(server: InstalledMcpServer): string {
  if (server.type !== "stdio") return hideAddressSecrets(server.url);
  const { command, args = [] } = server;
  return [command, ...args.map(hideAddressSecrets)].join(" ");
}

/** A server that bears its entry's id has been given no name by the user. */
export const getMcpServerDisplayName = (
  { name }: InstalledMcpServer,
  entry: IntegrationCatalogEntry | undefined,
): string => (entry && entry.id === name ? entry.name : name);
