import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import type { InstalledMcpServer } from "./mcp-config.ts";

type Texts = (string | undefined)[];

const contains = (texts: Texts, query: string): boolean =>
  texts.filter(Boolean).join(" ").toLowerCase().includes(query.trim().toLowerCase());

const textsOf = ({ name, description, id, keywords = [] }: IntegrationCatalogEntry): Texts => [
  name,
  description,
  id,
  ...keywords,
];

export const matchesMcpCatalogQuery = (entry: IntegrationCatalogEntry, query: string): boolean =>
  contains(textsOf(entry), query);

/** With its entry in the catalogue, if it has one. */
export function matchesInstalledMcpServerQuery(
  server: InstalledMcpServer,
  entry: IntegrationCatalogEntry | undefined,
  query: string,
): boolean {
  const place = server.type === "stdio" ? [server.command, ...(server.args ?? [])] : [server.url];
  return contains([server.type, server.name, ...place, ...(entry ? textsOf(entry) : [])], query);
}

/** The most popular first. */
export const sortMcpCatalogByPopularity = (
  entries: readonly IntegrationCatalogEntry[],
): IntegrationCatalogEntry[] =>
  entries.toSorted((one, other) => (other.popularityRank ?? 0) - (one.popularityRank ?? 0));
