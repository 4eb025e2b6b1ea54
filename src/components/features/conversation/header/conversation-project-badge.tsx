/*
 * Draws a small link to the conversation's project, or nothing at all. The id comes from the
 * conversation's tags and the name from the project names, which are looked up by the compact form
 * of that id.
 */
import { compactId } from "@velquin/agent-server-client";
import { SquareKanban } from "lucide-react";
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useProjectNames } from "#/hooks/projects/use-project-names.ts";
import { useProjects } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import { shortenId } from "#/utils/data/shorten-id.ts";
import { projectPath } from "#/utils/projects/project-paths.ts";

/** Names the project to which the conversation belongs, and leads there. */
export function ConversationProjectBadge({ tags }: { tags?: ConversationTags | null }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { names, enabled } = useProjectNames();
  // Undefined for a conversation without tags or without a project, and then no badge is drawn.
  const projectId = tags?.project;
  // Its id would only flash up before the name.
  const isLoading = useProjects().isPending;
  // Comes after all hooks, since React needs them called in each render, even when nothing is
  // drawn.
  if (!enabled || !projectId || isLoading) return null;
  // The map is keyed by compact ids, so the tag's id is converted for the lookup, while the link
  // keeps it as it stands. A project that has no name in the map is shown by its shortened id.
  const name = names.get(compactId(projectId)) ?? shortenId(projectId);
  return (
    <NavigationLink
      to={projectPath(projectId)}
      title={t(I18nKey.PROJECTS$OPEN_PROJECT, { name })}
      className="border-border-subtle text-muted hover:text-contrast me-1 flex max-w-40 min-w-0 shrink items-center gap-1 rounded-md border px-1.5 py-0.5 text-xs"
    >
      <SquareKanban className="size-3 shrink-0" aria-hidden />
      <span dir="auto" className="truncate">
        {name}
      </span>
    </NavigationLink>
  );
}
