/*
 * Checks at run time whether a value has the shape of a catalogue entry, down to its transports,
 * sign-in and form fields. The small schemas are assembled into one for the entry, and only the
 * yes or no of its parse is handed on. The objects are loose, so keys that are not named here pass
 * unchecked.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import * as z from "zod/mini";

/**
 * The key may be absent, but a null is refused.
 */
const text = z.optional(z.string());
const texts = z.optional(z.array(z.string()));
const flag = z.optional(z.boolean());

const fields = z.optional(
  z.array(
    z.looseObject({
      key: z.string(),
      label: text,
      type: text,
      placeholder: text,
      required: flag,
      helperText: text,
    }),
  ),
);

/**
 * The kind picks the branch. An unknown kind, or a remote transport without a url, fails the
 * option and with it the whole entry.
 */
const transport = z.discriminatedUnion("kind", [
  z.looseObject({
    kind: z.literal("stdio"),
    command: z.string(),
    args: z.array(z.string()),
    serverName: text,
    envFields: fields,
    argFields: fields,
  }),
  z.looseObject({ kind: z.enum(["shttp", "sse"]), url: z.string(), headerFields: fields }),
]);

const auth = z.looseObject({
  strategy: z.string(),
  credentialSecretName: text,
  credentialLabel: text,
  credentialPlaceholder: text,
  credentialHelp: text,
  apiKeyHeaderName: text,
  oauth: z.optional(z.looseObject({ clientAuthentication: text, scopes: texts })),
});

/**
 * The refinement keeps an mcp option out of the second branch, where auth may be absent and its
 * strategy is not checked. Without it, an mcp option with no auth would pass.
 */
const connectionOption = z.union([
  z.looseObject({ provider: z.literal("mcp"), transport: z.optional(transport), auth }),
  z.looseObject({
    provider: z.string().check(z.refine((provider) => provider !== "mcp")),
    transport: z.optional(transport),
    auth: z.optional(z.looseObject({})),
  }),
]);

/** All that is shown: a single entry with a number for a colour would take the whole page down. */
const entrySchema = z.looseObject({
  id: z.string(),
  name: z.string(),
  description: text,
  connectionOptions: z.array(connectionOption),
  keywords: texts,
  installHint: text,
  iconBg: text,
  iconColor: text,
});

/** For entries that come from a marketplace. */
export const isMcpCatalogEntry = (value: unknown): value is IntegrationCatalogEntry =>
  entrySchema.safeParse(value).success;
