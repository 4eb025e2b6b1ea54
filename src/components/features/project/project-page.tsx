/*
 * Shows one project: its name and description, its coordinator, a board of its conversations, its
 * files and its memory. The outermost component draws the frame and the way back, and the one
 * inside it picks between a notice, an error with a retry, a loading line and the loaded project.
 * The loaded part makes a second query for the conversations, which feeds the coordinator's
 * section and the board and gives the files section its titles. The project's header and
 * coordinator link therefore don't have to wait for that list.
 */
import type { Project, ProjectConversation } from "@velquin/agent-server-client";
import { compactId } from "@velquin/agent-server-client";
import { MessageSquare, Pencil } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { EditProjectModal } from "#/components/blocks/projects/edit-project-modal.tsx";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useProject, useProjectConversations } from "#/hooks/projects/use-projects.ts";
import { useProjectsEnabled } from "#/hooks/projects/use-projects-enabled.ts";
import { useExperimentalFeatures } from "#/hooks/settings/use-experimental-features.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import {
  formControlButtonClassName,
  formControlMutedIconButtonClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getRefusalMessage } from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  isNeedsYouConversation,
  projectConversationStateLabel,
} from "#/utils/projects/project-conversation-groups.ts";
import { projectConversationPath } from "#/utils/projects/project-paths.ts";
import { ProjectBoard } from "./project-board.tsx";
import { ProjectFilesSection } from "./project-files-section.tsx";
import { ProjectMemorySection } from "./project-memory-section.tsx";
import { ProjectRetryRow } from "./project-retry-row.tsx";
import { ProjectNotice, ProjectSection } from "./project-section.tsx";

function ProjectsOffNotice() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex flex-col items-start gap-3 text-sm">
      <p>{t(I18nKey.PROJECTS$OFF)}</p>
      <NavigationLink to="/settings/experimental" className="text-link hover:underline">
        {t(I18nKey.PROJECTS$OPEN_EXPERIMENTAL)}
      </NavigationLink>
    </div>
  );
}

/**
 * The dialog is mounted only while it is being edited, so it starts with fresh state each time it
 * opens. After a deletion the user is taken to the last path outside the project, which is read
 * from the store at that moment, so the header needs no subscription to it.
 */
function ProjectHeader({ project }: { project: Project }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const [isEditing, setIsEditing] = useState(false);
  const editLabel = t(I18nKey.PROJECTS$EDIT);
  return (
    <header className="flex flex-col gap-2">
      <div className="flex items-start gap-2">
        <h1
          dir="auto"
          title={project.name}
          className="text-title text-contrast line-clamp-3 min-w-0 leading-tight font-medium wrap-anywhere"
        >
          {project.name}
        </h1>
        <StyledTooltip content={editLabel}>
          <button
            type="button"
            data-testid="edit-project-button"
            aria-label={editLabel}
            onClick={() => setIsEditing(true)}
            className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
          >
            <Pencil className="size-4" aria-hidden />
          </button>
        </StyledTooltip>
      </div>
      {project.description && (
        <p
          dir="auto"
          className="text-text-secondary max-h-40 w-fit max-w-prose overflow-y-auto text-sm leading-5.5 wrap-anywhere whitespace-pre-line rtl:text-right"
        >
          {project.description}
        </p>
      )}
      {isEditing && (
        <EditProjectModal
          project={project}
          onClose={() => setIsEditing(false)}
          onDeleted={() => navigate(useProjectsNavStore.getState().pathOutsideProject)}
        />
      )}
    </header>
  );
}

/**
 * The id and the conversation arrive separately: the id may come from the project itself while the
 * conversation is still undefined.
 */
type CoordinatorSectionProps = {
  /**
   * Null when there is no coordinator, which changes the hint and leaves out the link.
   */
  coordinatorId: string | null;
  /** Missing until the list of conversations is there. */
  coordinator: ProjectConversation | null | undefined;
};

/**
 * The hint and the link depend on the id alone, while the line about the state needs the
 * conversation. So the coordinator can be opened even when the list of conversations is slow or
 * has failed.
 */
function CoordinatorSection({ coordinatorId, coordinator }: CoordinatorSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // An ask is shown only while the attention is "asking"; with any other attention it is ignored.
  // With no conversation, or an empty ask, this is falsy and just the state's label remains.
  const question = coordinator?.attention === "asking" && coordinator.ask;
  return (
    <section
      aria-label={t(I18nKey.PROJECTS$COORDINATOR)}
      className="border-border-subtle bg-base-secondary flex flex-wrap items-center justify-between gap-x-6 gap-y-3 rounded-xl border p-4"
    >
      <div className="flex min-w-0 flex-1 basis-64 flex-col gap-1 text-sm">
        <h2 className="text-contrast font-medium">{t(I18nKey.PROJECTS$COORDINATOR)}</h2>
        <p className="text-muted">
          {t(coordinatorId ? I18nKey.PROJECTS$COORDINATOR_HINT : I18nKey.PROJECTS$NO_COORDINATOR)}
        </p>
        {coordinator && (
          <p
            data-testid="coordinator-state"
            className={cn(
              "line-clamp-3 wrap-anywhere",
              isNeedsYouConversation(coordinator) ? "text-contrast font-medium" : "text-muted",
            )}
          >
            {t(projectConversationStateLabel(coordinator))}
            {question && (
              <>
                : <bdi>{question}</bdi>
              </>
            )}
          </p>
        )}
      </div>
      {coordinatorId && (
        <NavigationLink
          to={projectConversationPath(coordinatorId)}
          className={cn(formControlButtonClassName, "bg-primary text-on-accent hover:opacity-80")}
        >
          <MessageSquare className="size-4 shrink-0" aria-hidden />
          {t(I18nKey.PROJECTS$OPEN_COORDINATOR)}
        </NavigationLink>
      )}
    </section>
  );
}

/**
 * Expects a project that is already there, and loads its conversations by itself. A failure of
 * that list stays within the board's section, so the header, files and memory remain usable.
 */
function LoadedProject({ project }: { project: Project }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const query = useProjectConversations(project.id);
  // The error and the data can be there together: when a later fetch fails, the query keeps its
  // earlier data. The retry row then stands above the old board instead of replacing it.
  const { data, dataUpdatedAt, isError } = query;
  const coordinator = data?.coordinator;
  // The list's answer goes first and the project's own field fills in until it is there, or when
  // it names no coordinator. For example, with the list still loading and "c1" in the project, the
  // result is "c1"; with null in both, it is null.
  const coordinatorId = coordinator?.conversation_id ?? project.coordinator_conversation_id;
  // Maps compact ids to titles, so a lookup has to use the compact form too. Conversations without
  // a title are left out: no coordinator and three conversations, one of them untitled, give two
  // entries. The memo keeps the same Map until the data changes, so the files section doesn't get
  // a new one with each render.
  const titles = useMemo(() => {
    const known = [data?.coordinator, ...(data?.conversations ?? [])];
    return new Map(
      known.flatMap((conversation) =>
        conversation?.title ? [[compactId(conversation.conversation_id), conversation.title]] : [],
      ),
    );
  }, [data]);
  // The loading notice needs both no data and no error; otherwise it would stand beside the retry
  // row after a failed first load. The board's "now" is the time the data arrived, not the time of
  // the render.
  return (
    <>
      <ProjectHeader project={project} />
      <CoordinatorSection coordinatorId={coordinatorId} coordinator={coordinator} />
      <ProjectSection title={t(I18nKey.PROJECTS$CONVERSATIONS)}>
        {isError && <ProjectRetryRow text={t(I18nKey.PROJECTS$BOARD_LOAD_FAILED)} query={query} />}
        {data && (
          <ProjectBoard
            projectId={project.id}
            hasCoordinator={coordinatorId !== null}
            conversations={data.conversations}
            now={dataUpdatedAt}
          />
        )}
        {!data && !isError && <ProjectNotice>{t(I18nKey.PROJECTS$LOADING)}</ProjectNotice>}
      </ProjectSection>
      <div className="grid items-start gap-8 @4xl:grid-cols-2">
        <ProjectFilesSection projectId={project.id} titles={titles} />
        <ProjectMemorySection projectId={project.id} />
      </div>
    </>
  );
}

/**
 * The order of the checks decides what wins. The hooks all stand above the first return, because
 * React needs them to run in the same order on each render.
 */
function ProjectContent({ projectId }: { projectId: string }): ReactNode {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isEnabled = useProjectsEnabled();
  const features = useExperimentalFeatures();
  const query = useProject(projectId);
  const { data: project, error } = query;
  // Until the server has said which features are on, they only seem to be off.
  if (!isEnabled && !features.isLoading) return <ProjectsOffNotice />;
  // Comes before the check for a project, since the query may still hold one from an earlier
  // fetch. A project that has since been deleted is thus reported as not found rather than shown
  // from old data.
  if (isSdkHttpStatusError(error, 404)) return <p>{t(I18nKey.PROJECTS$NOT_FOUND)}</p>;
  // Data wins over errors other than 404, so a failed refresh doesn't take a loaded project off
  // the screen.
  if (project) return <LoadedProject project={project} />;
  if (error) {
    // The server's own reason is preferred; an empty or missing one gives way to the general text.
    const text = getRefusalMessage(error) || t(I18nKey.PROJECTS$LOAD_FAILED);
    return <ProjectRetryRow text={text} query={query} />;
  }
  return <p role="status">{t(I18nKey.PROJECTS$LOADING)}</p>;
}

/** Which of a project's conversations wait for the user, and what they have made so far. */
export function ProjectPage({ projectId }: { projectId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Subscribed to, unlike in the header, because the back button's target has to follow the store
  // while the page is open.
  const pathOutsideProject = useProjectsNavStore((store) => store.pathOutsideProject);
  return (
    <div
      data-testid="project-page"
      className="@container mx-auto w-full max-w-380 px-4 py-6 md:px-6"
    >
      <div className="flex flex-col gap-6">
        <BackNavButton to={pathOutsideProject}>{t(I18nKey.PROJECTS$BACK)}</BackNavButton>
        <ProjectContent projectId={projectId} />
      </div>
    </div>
  );
}
