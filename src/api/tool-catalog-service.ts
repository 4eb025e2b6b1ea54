/*
 * Fetches the agent server's tool catalog and checks its shape before callers see it. `getCatalog`
 * requires an array, then `toEntry` checks its entries one by one and throws at the first bad one,
 * which gives up the whole list.
 */
import { type ToolCatalogEntry, ToolsClient } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const entrySchema = z.object({
  name: z.string(),
  user_selectable: z.boolean(),
  usable: z.boolean(),
  in_default_set: z.boolean(),
  description: z.string(),
});

function toEntry(entry: unknown): ToolCatalogEntry {
  // The parsed copy holds just the fields of the schema; others that the server sends are dropped.
  const { data } = entrySchema.safeParse(entry);
  if (data) return data;
  const name = isRecord(entry) ? (ofType("string", entry.name) ?? "<missing>") : "<malformed>";
  throw new Error(
    `The agent server returned a malformed tool catalog entry (name="${name}"); refusing to pick tools from it.`,
  );
}

export const ToolCatalogService = {
  /** All tools that the agent server knows, or none: a choice from a part of them would lose some. */
  async getCatalog(): Promise<ToolCatalogEntry[]> {
    const { tools } = await new ToolsClient(getAgentServerClientOptions()).getCatalog();
    // An empty array is a valid catalog; only a missing or different value is an error.
    if (Array.isArray(tools)) return tools.map(toEntry);
    throw new Error(
      "The agent server returned a malformed tool catalog (missing the tools array).",
    );
  },
};
