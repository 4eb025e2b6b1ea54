/*
 * Renders a conversation's name as a link that carries the backend selection, or as the bare
 * children when both mentions and projects are off.
 */
import type { ReactNode } from "react";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { CONVERSATION_MENTIONS_FEATURE } from "#/constants/conversation-mentions.ts";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useProjectsEnabled } from "#/hooks/projects/use-projects-enabled.ts";
import { useIsExperimentalFeatureOn } from "#/hooks/settings/use-experimental-features.ts";

/** The name of another conversation, which opens it where mentions or projects are on. */
export function ConversationMentionLink({ id, children }: { id: string; children?: ReactNode }) {
  const hasMentions = useIsExperimentalFeatureOn(CONVERSATION_MENTIONS_FEATURE);
  const hasProjects = useProjectsEnabled();
  const withBackendSelectionParams = useWithBackendSelectionParams();
  // Stays below the hooks, which React needs called in the same order on each render.
  if (!hasMentions && !hasProjects) return children;
  // The id serves as path and title: abc leads to /conversations/abc, to which the selection is
  // added.
  return (
    <NavigationLink
      to={withBackendSelectionParams(`/conversations/${id}`)}
      title={id}
      className="text-link underline"
    >
      {children}
    </NavigationLink>
  );
}
