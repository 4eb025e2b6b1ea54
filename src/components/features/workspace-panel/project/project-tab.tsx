/*
 * Fetches a project's files and conversations and lets the user switch between a view of the files
 * and one of the pull requests. The conversations feed two things: the list of pull requests, and
 * the function that turns a conversation's id into a name, which both views share. The counts in
 * the switch come from the same data, so they show for the view that is hidden as well.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { useProjectFiles } from "#/components/blocks/projects/use-project-files.ts";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { useActiveProject } from "#/hooks/projects/use-active-project.ts";
import { useProjectConversations } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { collectPullRequests } from "./collect-pull-requests.ts";
import { ProjectFilesView } from "./project-files-view.tsx";
import { ProjectPullRequestsView } from "./project-pull-requests-view.tsx";
import { useMemberName } from "./use-member-name.ts";

/** The files and pull requests of the project that the conversation belongs to. */
export function ProjectTab() {
  // Without an active project, nothing is rendered. The key mounts a new ProjectOverview for
  // another project, so the chosen view and an open file don't carry over.
  const project = useActiveProject();
  return project && <ProjectOverview key={project.projectId} projectId={project.projectId} />;
}

function ProjectOverview({ projectId }: { projectId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [view, setView] = useState<"files" | "pull-requests">("files");
  const { files } = useProjectFiles(projectId);
  const { data: members } = useProjectConversations(projectId);
  // Stays undefined until members are there, which the view shows as loading and not as an empty
  // list. The memo keeps the array the same when only the view changes.
  const pullRequests = useMemo(() => members && collectPullRequests(members), [members]);
  const getMemberName = useMemberName(members);
  // A count that is undefined or 0 is left out: 3 files give the label followed by ` · 3`, none
  // give the label alone.
  const withCount = (label: I18nKey, count = 0) => (count ? `${t(label)} · ${count}` : t(label));
  return (
    <div className="flex h-full flex-col">
      <div className="shrink-0 p-3 pb-0">
        <SegmentedToggle
          value={view}
          onChange={setView}
          ariaLabel={t(I18nKey.PROJECTS$PROJECT_TAB)}
          testId="project-view"
          options={[
            { value: "files", label: withCount(I18nKey.PROJECTS$FILES, files?.length) },
            {
              value: "pull-requests",
              label: withCount(I18nKey.PROJECTS$PRS, pullRequests?.length),
            },
          ]}
        />
      </div>
      {/* The hidden one goes on reading, and keeps what is open in it. */}
      <div
        hidden={view !== "files"}
        className="custom-scrollbar min-h-0 flex-1 overflow-y-auto p-3"
      >
        <ProjectFilesView projectId={projectId} getMemberName={getMemberName} />
      </div>
      <div
        hidden={view !== "pull-requests"}
        className="custom-scrollbar min-h-0 flex-1 overflow-y-auto p-3"
      >
        <ProjectPullRequestsView pullRequests={pullRequests} getMemberName={getMemberName} />
      </div>
    </div>
  );
}
