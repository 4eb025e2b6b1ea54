/*
 * Shows the dialog for a new project while projects are enabled and the shared store says that one
 * is being made. Once the project is there, it closes the dialog and goes to the project's page.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useProjectsEnabled } from "#/hooks/projects/use-projects-enabled.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { projectEntryPath } from "#/utils/projects/project-paths.ts";

const NewProjectModal = createLaterComponent(
  async () => (await import("./new-project-modal.tsx")).NewProjectModal,
);

/** Opens the dialog for whoever asks, and leads to the project that it has made. */
export function NewProjectModalHost() {
  const isEnabled = useProjectsEnabled();
  const { isCreating, closeNewProject } = useProjectsNavStore();
  const { navigate } = useNavigation();
  // Closing unmounts the dialog and with it all that was typed, so the next opening begins empty.
  if (!isEnabled || !isCreating) return null;
  return (
    <NewProjectModal
      onClose={closeNewProject}
      onCreated={(project) => {
        closeNewProject();
        void navigate(projectEntryPath(project));
      }}
    />
  );
}
