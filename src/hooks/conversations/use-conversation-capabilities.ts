import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";

export type RuntimeAddress = ConversationRuntime & { sandboxStatus?: string | null };

/** Whether anything can be added to the running conversation. */
export function useConversationConfigurationAdditions(
  _enabled: boolean,
  _runtime: RuntimeAddress,
): boolean {
  return false;
}

export function useConversationMcpInstall(
  _enabled: boolean,
  _runtime: RuntimeAddress,
): { canInstall: boolean } {
  return { canInstall: false };
}

export function useConversationModelRouterRoutes(
  _enabled: boolean,
  _runtime: RuntimeAddress,
): { canRoute: boolean } {
  return { canRoute: false };
}
