/*
 * Shows a project in the sidebar, with its name in a fixed header and the panel of its
 * conversations scrolling below. On the project's own page the name is a heading marked as the
 * current page, and a 404 replaces the whole sidebar by a short text. In a conversation the name
 * links back to the project's page. The panel gets just the two ids and loads the conversations
 * itself.
 */
import { compactId } from "@velquin/agent-server-client";
import { ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useProject, useProjects } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { projectPath } from "#/utils/projects/project-paths.ts";
import { ProjectConversationsPanel } from "./project-conversations-panel.tsx";

type ProjectSidebarProps = {
  /** Compact. */
  projectId: string;
  /** Null on the project's own page. */
  conversationId: string | null;
};

/** Takes the place of the conversation list while the user is in a project. */
export function ProjectSidebar({ projectId, conversationId }: ProjectSidebarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Only a 404 is acted on here. After other errors the header and the panel stay.
  const { data: project, error } = useProject(projectId);
  // Whoever comes from the list has read the name there.
  const { data: projects } = useProjects();
  // projectId is compact, so the ids of the list are compacted to match. While neither source has
  // the project, the empty object leaves name undefined and the title shows the loading text.
  const { name } = project ?? projects?.find(({ id }) => compactId(id) === projectId) ?? {};
  // In a conversation it only stays until the page has heard that there is no project any more.
  if (conversationId === null && isSdkHttpStatusError(error, 404)) {
    // Returning here also takes the conversations panel out of the tree, so it is gone by the time
    // its own slower request fails.
    return <p className="text-muted px-4.25 text-sm">{t(I18nKey.PROJECTS$NOT_FOUND)}</p>;
  }
  // Used by both forms of the heading. The name's own letters set its direction, whatever that of
  // the page is.
  const title = (
    <span dir="auto" className="truncate">
      {name ?? t(I18nKey.PROJECTS$LOADING)}
    </span>
  );
  // The lower div may shrink below its content and scrolls by itself, which keeps the header in
  // place.
  return (
    <section
      aria-label={t(I18nKey.PROJECTS$PROJECT_TAB)}
      data-testid="project-sidebar"
      className="flex h-full flex-col"
    >
      <header className="shrink-0 px-2.25 pb-2">
        <p className="text-muted px-2 text-xs">{t(I18nKey.PROJECTS$PROJECT_TAB)}</p>
        {conversationId === null ? (
          <h2
            aria-current="page"
            title={name}
            className="text-contrast flex min-h-8 items-center px-2 text-sm font-medium pointer-coarse:min-h-11"
          >
            {title}
          </h2>
        ) : (
          <h2>
            <NavigationLink
              to={projectPath(projectId)}
              title={t(I18nKey.PROJECTS$OPEN_PROJECT_PAGE)}
              className="text-contrast hover:bg-interactive-hover-low focus-visible:outline-focus flex min-h-8 items-center gap-1 rounded-lg px-2 text-sm font-medium focus-visible:outline-2 focus-visible:-outline-offset-2 pointer-coarse:min-h-11"
            >
              {title}
              <ChevronRight className="text-muted size-3.5 shrink-0 rtl:-scale-x-100" aria-hidden />
            </NavigationLink>
          </h2>
        )}
      </header>
      <div className="custom-scrollbar min-h-0 flex-1 overflow-y-auto px-2.25 pb-2">
        <ProjectConversationsPanel projectId={projectId} conversationId={conversationId} />
      </div>
    </section>
  );
}
