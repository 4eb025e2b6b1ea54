import type { LookupSecret } from "./conversation.ts";

export type AcpModel = { model_id: string; name: string; description?: string };
export type AcpEffort = { value: string; name: string };

export type AcpDiscoveryRequest = {
  agent_settings: {
    agent_kind: "acp";
    acp_server: string;
    acp_command?: string[];
    acp_args?: string[];
  };
  secrets?: Record<string, LookupSecret>;
};

export type AcpDiscoveryAnswer = {
  available_models: AcpModel[];
  /** By model id. */
  efforts_by_model: Record<string, AcpEffort[]>;
  current_model_id?: string | null;
  current_effort?: string | null;
  /** "ACPAuthRequired" asks the user to sign in to the agent first. */
  error?: { code: string } | null;
};
