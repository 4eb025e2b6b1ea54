import { AgentServerClient, type SubscriptionStatus } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

type StatusAnswer = Partial<SubscriptionStatus> & {
  /** In the words of older servers. */
  authenticated?: boolean;
  is_connected?: boolean;
};

/** The user's ChatGPT subscription, which only a local agent server can hold. */
export const LLMSubscriptionService = {
  async getOpenAIStatus(): Promise<{ connected: boolean }> {
    const client = new AgentServerClient(getAgentServerClientOptions());
    const answer = await client.get<StatusAnswer>("/api/llm/subscription/openai/status");
    const states = [answer.connected, answer.authenticated, answer.is_connected];
    return { connected: states.find((state) => typeof state === "boolean") ?? false };
  },
};
