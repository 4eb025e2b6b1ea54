import { useState } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useShownConversationRecord } from "#/hooks/conversations/use-shown-conversation-record.ts";
import { useProjectsEnabled } from "./use-projects-enabled.ts";

export type ActiveProject = { projectId: string; onProjectPage: boolean };

/** The project that the user is in: on its page, or in one of its conversations. */
export function useActiveProject(): ActiveProject | null {
  const isEnabled = useProjectsEnabled();
  const { currentPath, conversationId } = useNavigation();
  const { data: record } = useShownConversationRecord();
  const [latest, setLatest] = useState<ActiveProject | null>(null);

  function find(): ActiveProject | null {
    if (!isEnabled) return null;
    const [, segment] = /^\/projects\/([^/]+)\/?$/.exec(currentPath) ?? [];
    if (segment) return { projectId: segment, onProjectPage: true };
    // From one conversation of a project to the next, the sidebar stays what it is.
    if (conversationId && record === undefined) return latest;
    const projectId = record?.tags?.project;
    return projectId ? { projectId, onProjectPage: false } : null;
  }
  const found = find();
  const isSame =
    found?.projectId === latest?.projectId && found?.onProjectPage === latest?.onProjectPage;
  if (isSame) return latest;
  setLatest(found);
  return found;
}
