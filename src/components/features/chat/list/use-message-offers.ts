/*
 * Gathers what the messages of one conversation offer: reactions, branching and the names of
 * senders. An offer to react or to branch is undefined when its condition fails. The memo keeps
 * the same object until an input changes, so that whoever reads it doesn't see a new one on each
 * render.
 */
import { useMemo } from "react";
import { CurrentConversation } from "#/api/current-conversation.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useForkConversation } from "#/hooks/conversations/use-fork-conversation.ts";
import { useConversationProjectTag } from "#/hooks/projects/use-conversation-project-tag.ts";
import { useProjectsEnabled } from "#/hooks/projects/use-projects-enabled.ts";
import { useIsExperimentalFeatureOn } from "#/hooks/settings/use-experimental-features.ts";
import { nameBranch } from "#/utils/conversations/branch-title.ts";
import type { MessageOffers } from "../messages/message-offers.ts";

const CONVERSATION_REACTIONS_FEATURE = "conversation_reactions";

/** None for a conversation that is only read. */
export function useMessageOffers(conversationId: string | null): MessageOffers {
  const canReact = useIsExperimentalFeatureOn(CONVERSATION_REACTIONS_FEATURE);
  const isInProject = useConversationProjectTag() !== null;
  const canBranch = useActiveBackend().backend.kind === "local" && !isInProject;
  const namesSenders = useProjectsEnabled();
  const fork = useForkConversation(conversationId);
  return useMemo(() => {
    if (!conversationId) return {};
    return {
      reactsIn: canReact ? conversationId : undefined,
      branch: canBranch
        ? (eventId, ownText) => {
            const record = CurrentConversation.getCurrentConversation();
            // The record is read at the click, so the title is the one of that moment. If it
            // belongs to another conversation, its title mustn't name this branch, and the fork
            // gets none.
            const title = record?.id === conversationId ? record.title : null;
            fork({ eventId, editText: ownText, title: title ? nameBranch(title) : undefined });
          }
        : undefined,
      namesSenders,
    };
  }, [conversationId, canReact, canBranch, namesSenders, fork]);
}
