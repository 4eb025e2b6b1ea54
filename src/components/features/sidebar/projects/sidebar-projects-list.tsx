/*
 * Lists the summaries in the order given, at first no more than SIDEBAR_PROJECTS_VISIBLE_COUNT of
 * them, with a button below that switches between this cut and the full list. Each summary is
 * split into separate props, so the memo of the row can skip a project whose values and callbacks
 * are unchanged, even if the summary object is new.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { ProjectSummary } from "#/hooks/projects/use-project-summaries.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { projectRowHeightClassName, SIDEBAR_PROJECTS_VISIBLE_COUNT } from "./projects-room.tsx";
import { SidebarProjectRow } from "./sidebar-project-row.tsx";
import type { ProjectDialog } from "./use-project-dialog.tsx";

type SidebarProjectsListProps = {
  summaries: readonly ProjectSummary[];
  onNavigate?: () => void;
  onOpenDialog: (dialog: ProjectDialog) => void;
};

export function SidebarProjectsList({
  summaries,
  onNavigate,
  onOpenDialog,
}: SidebarProjectsListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Lives only as long as the list is mounted, so folding the section or closing the popover
  // brings back the short list.
  const [showsAll, setShowsAll] = useState(false);
  const count = summaries.length;
  // If the limit were 5, 3 summaries would all show without a button, and 8 would show 5 with a
  // button whose label gets the total of 8, not the 3 hidden ones.
  const visible = showsAll ? summaries : summaries.slice(0, SIDEBAR_PROJECTS_VISIBLE_COUNT);
  return (
    <>
      <ul>
        {visible.map(({ project, needsYou, working }) => (
          <SidebarProjectRow
            key={project.id}
            project={project}
            needsYou={needsYou}
            working={working}
            onNavigate={onNavigate}
            onOpenDialog={onOpenDialog}
          />
        ))}
      </ul>
      {count > SIDEBAR_PROJECTS_VISIBLE_COUNT && (
        <button
          type="button"
          onClick={() => setShowsAll(!showsAll)}
          className={cn(
            projectRowHeightClassName,
            "text-muted hover:text-contrast focus-visible:outline-focus cursor-pointer rounded-lg px-2 text-start text-xs focus-visible:outline-2 focus-visible:-outline-offset-2",
          )}
        >
          {t(showsAll ? I18nKey.PROJECTS$SHOW_FEWER : I18nKey.PROJECTS$SHOW_ALL, { count })}
        </button>
      )}
    </>
  );
}
