import { decodeText } from "#/utils/data/decode-text.ts";

export const FACTORIES_PATH = "/factories";
export const FACTORY_QUERY_PARAM = "factory";

export const factoryPath = (id: string): string => `${FACTORIES_PATH}/${encodeURIComponent(id)}`;
export const factoryWorklogsPath = (id: string): string => `${factoryPath(id)}/worklogs`;

/** The pages of automations stay in the factory from which they were opened. */
export function withFactoryParam(address: string, factoryId: string | null | undefined): string {
  if (!factoryId) return address;
  const separator = address.includes("?") ? "&" : "?";
  return `${address}${separator}${FACTORY_QUERY_PARAM}=${encodeURIComponent(factoryId)}`;
}

/** The factory in which the user works: that of the page, or the one from which he has come. */
export function readFactoryContext(path: string, search = ""): string | null {
  const id = /^\/factories\/([^/]+)/.exec(path)?.[1];
  return id ? decodeText(id) : new URLSearchParams(search).get(FACTORY_QUERY_PARAM) || null;
}
