import { AgentServerClient } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const TIMEOUT_MS = 10_000;

/** What is left of the user's account with the provider of the language model, in dollars. */
export type ProviderBalance = {
  provider: string;
  limit: number | null;
  limitRemaining: number | null;
  usage: number;
  isFreeTier: boolean;
};

const readNumber = (value: unknown): number | null =>
  Number.isFinite(value) ? (value as number) : null;

function normalizeBalance(answer: unknown): ProviderBalance | null {
  if (!isRecord(answer) || typeof answer.provider !== "string") return null;
  return {
    provider: answer.provider,
    limit: readNumber(answer.limit),
    limitRemaining: readNumber(answer.limit_remaining),
    usage: readNumber(answer.usage) ?? 0,
    isFreeTier: answer.is_free_tier === true,
  };
}

function describeFailure(error: unknown): string {
  const { name, message } = error instanceof Error ? error : { name: "", message: String(error) };
  if (name === "TimeoutError" || name === "AbortError") {
    return `Balance request timed out after ${TIMEOUT_MS}ms`;
  }
  const status = getHttpStatus(error);
  return status ? `Balance request failed with ${status}` : `Balance request failed: ${message}`;
}

export const LlmBalanceService = {
  /** Null when the agent server has none to tell: few providers do. */
  async getBalance(): Promise<ProviderBalance | null> {
    const client = new AgentServerClient(getAgentServerClientOptions({ timeout: TIMEOUT_MS }));
    try {
      return normalizeBalance(await client.get("/api/llm/balance"));
    } catch (error) {
      if (getHttpStatus(error) === 404) return null;
      throw new Error(describeFailure(error));
    } finally {
      client.close();
    }
  },
};
