import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Whoever just writes a message needs none of these.

export const FeedbackButton = createLaterComponent(
  async () => (await import("./feedback-button.tsx")).FeedbackButton,
);

export const HomeActions = createLaterComponent(
  async () => (await import("./home-actions.tsx")).HomeActions,
);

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
