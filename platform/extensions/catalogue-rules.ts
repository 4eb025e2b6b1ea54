/*
 * States as Zod schemas what the skill and integration catalogues may contain, composed from small
 * rules for texts, slugs, captions and addresses. Strict objects refuse unknown keys, so a new
 * catalogue field must be declared here first. Uniqueness is checked on whole lists: `listOf`
 * compares the items of one list, and the last refinement compares servers across integration
 * entries.
 */
import { z } from "zod";
import { SKILL_CATEGORIES } from "./skills.js";

export const text = z.string().min(1);
export const texts = z.array(text).min(1);
/**
 * Accepts "code-review", but not "Code", "a--b" or "-a".
 */
export const slug = z.string().regex(/^[a-z0-9]+(-[a-z0-9]+)*$/);
/** A text that the page shows. */
export const caption = text.regex(/^(?!.*<[A-Za-z/!])/s, "must not contain markup");
const webAddress = z.url({ protocol: /^https?$/ });

/** A list in which no two items have the same name. */
export function listOf<Item extends z.ZodType>(
  item: Item,
  name: (item: z.output<Item>) => unknown,
) {
  // Equal names collapse in the Set: three items with two distinct names give 2 against 3, and the
  // list is refused. An empty list is refused too.
  return z
    .array(item)
    .min(1)
    .refine((items) => new Set(items.map(name)).size === items.length, "names something twice");
}

export const skillsRule = listOf(
  z.strictObject({
    name: slug,
    description: caption,
    category: z.enum(SKILL_CATEGORIES),
    content: text,
    triggers: texts.optional(),
    license: text.optional(),
    compatibility: text.optional(),
  }),
  (skill) => skill.name,
);

/**
 * A letter first, then up to 63 letters, digits or underscores, so "LINEAR API KEY" fails on its
 * spaces.
 */
const secretName = z.string().regex(/^[a-zA-Z][a-zA-Z0-9_]{0,63}$/);

/**
 * The whole list is optional, but not empty: a server without fields leaves the key out.
 */
const fields = listOf(
  z.strictObject({
    key: secretName,
    label: caption,
    type: z.literal("password").optional(),
    placeholder: caption.optional(),
    required: z.boolean(),
    helperText: caption.optional(),
  }),
  (field) => field.key,
).optional();

/**
 * `kind` selects the one shape that applies, so a `url` on a stdio server is refused as an unknown
 * key.
 */
const transport = z.discriminatedUnion("kind", [
  z.strictObject({
    kind: z.literal("stdio"),
    command: text,
    args: texts,
    serverName: slug,
    envFields: fields,
    argFields: fields,
  }),
  z.strictObject({
    kind: z.enum(["shttp", "sse"]),
    url: webAddress,
    urlEditable: z.boolean().optional(),
    headerFields: fields,
    apiKeyOptional: z.boolean().optional(),
  }),
]);

const auth = z.strictObject({
  strategy: z.enum(["none", "api_key", "bearer", "basic", "header", "oauth2"]),
  credentialSecretName: secretName.optional(),
  saveCredentialAsSecretByDefault: z.boolean().optional(),
  credentialLabel: caption.optional(),
  credentialPlaceholder: caption.optional(),
  credentialHelp: caption.optional(),
  apiKeyHeaderName: text.optional(),
  oauth: z
    .strictObject({
      authorizationUrl: webAddress.optional(),
      tokenUrl: webAddress.optional(),
      clientAuthentication: z.enum(["none", "body", "basic"]).optional(),
      scopes: texts.optional(),
    })
    .optional(),
});

const connectionOption = z.discriminatedUnion("provider", [
  z.strictObject({ id: slug, provider: z.literal("mcp"), transport, auth }),
  z.strictObject({ id: slug, provider: z.literal("openapi") }),
]);

/** An installed server is recognised by this, so it must tell the entries apart. */
function serverOf({ transport: server }: { transport: z.output<typeof transport> }): string {
  // Command "npx" with arguments "-y" and "server" becomes "npx -y server". Remote servers include
  // the kind, so one address under "shttp" and "sse" counts as two servers.
  return server.kind === "stdio"
    ? [server.command, ...server.args].join(" ")
    : `${server.kind} ${server.url}`;
}

export const integrationsRule = listOf(
  z.strictObject({
    id: slug,
    name: caption,
    description: caption,
    connectionOptions: listOf(connectionOption, (option) => option.id),
    keywords: texts.optional(),
    categories: texts.optional(),
    popularityRank: z.number().optional(),
    docsUrl: webAddress.optional(),
    installHint: caption.optional(),
    iconBg: text.optional(),
  }),
  (entry) => entry.id,
).refine((entries) => {
  // The inner Set lets one entry offer the same server through several options, for example with
  // different sign-in methods, and counts it once. The same server in two entries stays twice in
  // `servers`, which makes the sizes differ. Only "mcp" options have a transport to compare.
  const servers = entries.flatMap((entry) => [
    ...new Set(entry.connectionOptions.filter((option) => option.provider === "mcp").map(serverOf)),
  ]);
  return new Set(servers).size === servers.length;
}, "offers one server in two entries");
