import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import * as z from "zod/mini";

const fields = z.optional(z.array(z.looseObject({ key: z.string() })));

const transport = z.discriminatedUnion("kind", [
  z.looseObject({
    kind: z.literal("stdio"),
    command: z.string(),
    args: z.array(z.string()),
    envFields: fields,
    argFields: fields,
  }),
  z.looseObject({ kind: z.enum(["shttp", "sse"]), url: z.string(), headerFields: fields }),
]);

const connectionOption = z.union([
  z.looseObject({
    provider: z.literal("mcp"),
    transport: z.optional(transport),
    auth: z.looseObject({ strategy: z.string() }),
  }),
  z.looseObject({
    provider: z.string().check(z.refine((provider) => provider !== "mcp")),
    transport: z.optional(transport),
    auth: z.optional(z.looseObject({})),
  }),
]);

const entrySchema = z.looseObject({
  id: z.string(),
  name: z.string(),
  connectionOptions: z.array(connectionOption),
});

/** For entries that come from a marketplace. */
export const isMcpCatalogEntry = (value: unknown): value is IntegrationCatalogEntry =>
  entrySchema.safeParse(value).success;
