import { useActiveAgentProfile } from "./use-active-agent-profile.ts";

/** The kind of agent that is chosen, also where no conversation is open. */
export function useActiveAgentKind() {
  return useActiveAgentProfile().agentKind;
}
