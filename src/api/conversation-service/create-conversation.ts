import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { getCloudAppConversationStartTask } from "#/api/cloud/conversation-service.api.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import type { CreateConversationOptions } from "./create-conversation-options.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";

/** An agent server's task is ready at once; a cloud's has to be asked for until it is. */
export async function createConversation(
  options: CreateConversationOptions,
): Promise<AppConversationStartTask> {
  const environment = getActiveBackend();
  // Only a start needs what makes its request, and every page would load it.
  if (isCloudActive()) {
    const { startCloudConversation } = await import("./start-cloud-conversation.ts");
    return startCloudConversation(options, environment);
  }
  const { startLocalConversation } = await import("./start-local-conversation.ts");
  assertActiveEnvironment(environment);
  return startLocalConversation(options);
}

/** Null when there is nothing to wait for. */
export async function getStartTask(taskId: string): Promise<AppConversationStartTask | null> {
  return isCloudActive() ? getCloudAppConversationStartTask(taskId) : null;
}
