import { useQuery } from "@tanstack/react-query";
import { ServerClient, type ServerInfo } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";
import { CONVERSATION_CONFIGURATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

export type RuntimeAddress = ConversationRuntime & { sandboxStatus?: string | null };

type Capability =
  | "conversation_configuration_additions_v1"
  | "conversation_mcp_install_v1"
  | "conversation_model_router_routes_v1";

/** What the agent server says that runs the conversation. */
function useRuntimeCapabilities(enabled: boolean, runtime: RuntimeAddress) {
  const { backend } = useActiveBackend();
  const isCloud = backend.kind === "cloud";
  const host = (isCloud ? runtime.conversationUrl : backend.host) || null;
  const isReady = !isCloud || runtime.sandboxStatus === "RUNNING";
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.runtimeCapability(
      backend.id,
      backend.connectionRevision ?? 0,
      host,
    ),
    queryFn: async () => {
      const address = isCloud ? runtime : { host: backend.host, sessionApiKey: backend.apiKey };
      const client = new ServerClient(getAgentServerClientOptions(address));
      return (await client.getServerInfo()).capabilities ?? [];
    },
    enabled: enabled && host !== null && isReady,
  }).data;
}

function useCloudCapabilities(enabled: boolean) {
  const { backend, orgId } = useActiveBackend();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.cloudCapability(
      backend.id,
      backend.connectionRevision ?? 0,
    ),
    queryFn: async () => {
      const request = { method: "GET", path: "/server_info", backend, orgId } as const;
      const info = await callCloudProxy<Partial<ServerInfo>>(request);
      return info.capabilities ?? [];
    },
    enabled: enabled && backend.kind === "cloud",
  }).data;
}

/** A cloud passes the additions on, so both sides have to know of them. */
function useCapability(capability: Capability, enabled: boolean, runtime: RuntimeAddress): boolean {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const ofRuntime = useRuntimeCapabilities(enabled, runtime);
  const ofCloud = useCloudCapabilities(enabled);
  const answers = isCloud ? [ofRuntime, ofCloud] : [ofRuntime];
  return enabled && answers.every((capabilities) => capabilities?.includes(capability));
}

/** Whether anything can be added to the running conversation. */
export function useConversationConfigurationAdditions(
  enabled: boolean,
  runtime: RuntimeAddress,
): boolean {
  return useCapability("conversation_configuration_additions_v1", enabled, runtime);
}

export function useConversationMcpInstall(
  enabled: boolean,
  runtime: RuntimeAddress,
): { canInstall: boolean } {
  return { canInstall: useCapability("conversation_mcp_install_v1", enabled, runtime) };
}

export function useConversationModelRouterRoutes(
  enabled: boolean,
  runtime: RuntimeAddress,
): { canRoute: boolean } {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const isOffered = useCapability("conversation_model_router_routes_v1", enabled, runtime);
  const { data: cloud } = useCloudIntegrationsConfig({ enabled });
  return { canRoute: isOffered && (!isCloud || cloud?.isModelRouterEnabled === true) };
}
