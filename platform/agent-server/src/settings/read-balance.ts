import type { LlmBalance } from "@velquin/agent-server-client";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { ModelAccess } from "../models/model-access.ts";
import { locateEndpoint } from "../models/locate-endpoint.ts";

/** Below the 10 s that the page waits, so that it gets an answer. */
const LIMIT_MS = 8000;

const KeyAnswer = z.object({
  data: z.object({
    limit: z.number().nullish().default(null),
    limit_remaining: z.number().nullish().default(null),
    usage: z.number(),
    is_free_tier: z.boolean().default(false),
  }),
});

/** What is left on the account of a model's provider. Only OpenRouter tells that to the key itself. */
export async function readBalance(access: ModelAccess | null): Promise<LlmBalance> {
  const isOpenRouter =
    access?.model.startsWith("openrouter/") || access?.baseUrl?.includes("//openrouter.ai/");
  if (!access?.apiKey || !isOpenRouter) {
    throw new ApiError(404, "This provider doesn't tell a balance.");
  }
  const answer = await fetch(`${locateEndpoint(access).baseUrl}/key`, {
    headers: { Authorization: `Bearer ${access.apiKey}` },
    signal: AbortSignal.timeout(LIMIT_MS),
    // A redirect could carry the key to another host.
    redirect: "error",
  }).catch(() => {
    throw new ApiError(502, "OpenRouter could not be reached.");
  });
  // Not with its own status: a 401 from here would mean a wrong session key.
  if (!answer.ok) throw new ApiError(502, `OpenRouter answered ${answer.status}.`);
  const { data } = KeyAnswer.parse(await answer.json());
  return { provider: "OpenRouter", ...data };
}
