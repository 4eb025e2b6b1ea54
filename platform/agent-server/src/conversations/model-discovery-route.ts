/*
 * Answers which models an agent offers, going by the command and secrets in the request's body, so
 * no conversation has to exist yet.
 */
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { withTimeLimit } from "../../../server-kit/src/with-time-limit.ts";
import { discoverModels } from "../acp/discover-models.ts";
import type { ConversationContext } from "./conversation-context.ts";
import { readValues, sealValues, Secrets } from "./conversation-secrets.ts";

/**
 * Half a minute for the whole discovery, joined with the request's own signal.
 */
const WITHIN_MS = 30_000;

const Discovery = z.object({
  agent_settings: z.object({
    acp_server: z.string(),
    acp_command: z.string().or(z.array(z.string())).nullish(),
    acp_args: z.array(z.string()).nullish(),
  }),
  secrets: Secrets.default({}),
});

export const modelDiscoveryRoute = (context: ConversationContext): Route =>
  jsonRoute("POST", "/api/acp/discover_models", async (request) => {
    const body = await readBody(request, Discovery);
    // Sealed and read back at once, which yields the values by name; the agent gets these, and the
    // mask is built from the same ones.
    const secrets = readValues(sealValues(body.secrets, context), context);
    return discoverModels({
      agent: body.agent_settings,
      secrets,
      mask: openSecretMask(Object.values(secrets)),
      signal: withTimeLimit(request.signal, WITHIN_MS),
    });
  });
