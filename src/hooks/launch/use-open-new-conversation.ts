import { useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import {
  CREATE_CONVERSATION_MUTATION_KEY,
  useCreateConversation,
} from "./use-create-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/**
 * Starts a conversation, opens it and tells whether that went well. Does nothing while another one is
 * being created, and doesn't open it once the user has gone to another backend. What the next page is
 * to find goes into `prepare`.
 */
export function useOpenNewConversation(): (
  request: CreateConversationRequest,
  prepare?: (conversationId: string) => void,
) => Promise<boolean> {
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  const { mutateAsync: create } = useCreateConversation();
  return useCallback(
    async (request, prepare) => {
      if (queryClient.isMutating({ mutationKey: CREATE_CONVERSATION_MUTATION_KEY }) > 0)
        return false;
      const environment = getActiveBackend();
      // The page's error toast tells of a failure.
      const created = await create(request).catch(() => null);
      if (!created || !isActiveEnvironment(environment)) return false;
      prepare?.(created.conversation_id);
      void navigate(`/conversations/${encodePathSegment(created.conversation_id)}`);
      return true;
    },
    [queryClient, create, navigate],
  );
}
