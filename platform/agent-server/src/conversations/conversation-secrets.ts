import type { Secret } from "@velquin/agent-server-client";
import { z } from "zod";
import { openSecretMask, type SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { AUTOMATION_KEY } from "../../../server-kit/src/secrets/stack-keys.ts";
import { mcpCredentials } from "../mcp/mcp-credentials.ts";
import type { ConversationContext } from "./conversation-context.ts";
import { addedMcpServers } from "./conversation-mcp-servers.ts";
import type { ConversationRecord } from "./conversation-record.ts";

const SAVED_SECRET = /\/api\/settings\/secrets\/([^/?#]+)$/;

const AnySecret = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("LookupSecret"),
    // Whatever host stands in front, the value is looked up among this server's own.
    url: z.string().regex(SAVED_SECRET, "This is not the address of a saved secret."),
    description: z.string().default(""),
  }),
  z.object({ kind: z.literal("StaticSecret"), value: z.string() }),
]);

/** By name. The headers of a lookup hold the session key, and are left behind here. */
export const Secrets = z.record(
  z.string().regex(/^[a-zA-Z][a-zA-Z0-9_]{0,63}$/, "A secret's name has letters, digits and _."),
  AnySecret,
);

export function sealValues(
  secrets: Record<string, Secret>,
  { secrets: box }: ConversationContext,
): Record<string, Secret> {
  const sealed = Object.entries(secrets).map(([name, secret]) => [
    name,
    secret.kind === "StaticSecret" ? { ...secret, value: box.seal(secret.value) } : secret,
  ]);
  return Object.fromEntries(sealed);
}

/** The values, looked up anew each time, since the user may have changed them. */
export function readValues(
  secrets: Record<string, Secret>,
  { secrets: box, settings }: ConversationContext,
): Record<string, string> {
  const values: Record<string, string> = {};
  for (const [name, secret] of Object.entries(secrets)) {
    const value =
      secret.kind === "StaticSecret"
        ? box.open(secret.value)
        : settings.secret(decodeURIComponent(SAVED_SECRET.exec(secret.url)?.[1] ?? ""));
    if (value !== null) values[name] = value;
  }
  return values;
}

/**
 * What a program gets that the agent starts. Where the user is asked, it could answer in his place with
 * the key of the automation backend: that one is only for a command that names it, and is asked about.
 */
export function secretsFor(
  { request, secrets }: ConversationRecord,
  context: ConversationContext,
  command = "",
): Record<string, string> {
  const key = context.automationKey;
  const values = { ...(key && { [AUTOMATION_KEY]: key }), ...readValues(secrets, context) };
  const hidden = values[AUTOMATION_KEY];
  if (!hidden || request.confirmation_policy.kind === "NeverConfirm") return values;
  // The user may have saved it under other names, too, and no question is asked about them.
  const isFree = ([name, value]: [string, string]) =>
    name === AUTOMATION_KEY ? command.includes(AUTOMATION_KEY) : !value.includes(hidden);
  return Object.fromEntries(Object.entries(values).filter(isFree));
}

/**
 * Gives the mask for a conversation: the user may save a secret at any time, and what comes next has
 * to hide it already.
 */
export function openMaskKeeper(context: ConversationContext) {
  let mask: SecretMask | null = null;
  let saved: readonly string[] | undefined;
  let own: ConversationRecord["secrets"] | undefined;
  let added: ConversationRecord["mcpServers"];

  return (record: ConversationRecord): SecretMask => {
    const { secrets, mcpServers } = record;
    const savedNow = context.settings.secretValues();
    if (!mask || savedNow !== saved || secrets !== own || mcpServers !== added) {
      const values = Object.values(readValues(secrets, context));
      const credentials = Object.values(addedMcpServers(record, context)).flatMap(mcpCredentials);
      mask = openSecretMask([...context.stackKeys, ...savedNow, ...values, ...credentials]);
      [saved, own, added] = [savedNow, secrets, mcpServers];
    }
    return mask;
  };
}
