/*
 * Wraps four dialogs and pickers so that the module of each is imported by its own loader function
 * and not together with this one; every loader awaits its import and hands on the one named export
 * that is to be rendered.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Whoever begins where he last did needs none of these.

export const OpenRepositoryDialog = createLaterComponent(
  async () =>
    (await import("#/components/blocks/git/open-repository-dialog.tsx")).OpenRepositoryDialog,
);

export const OpenWorkspaceDialog = createLaterComponent(
  async () =>
    (await import("#/components/blocks/workspaces/open-workspace-dialog.tsx")).OpenWorkspaceDialog,
);

export const PluginPickerModal = createLaterComponent(
  async () =>
    (await import("#/components/blocks/plugins/plugin-picker-modal.tsx")).PluginPickerModal,
);

export const WorkspaceModeSelector = createLaterComponent(
  async () =>
    (await import("#/components/blocks/workspaces/workspace-mode-selector.tsx"))
      .WorkspaceModeSelector,
);
