import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const WorkspacePanel = createLaterComponent(
  async () => (await import("./workspace-panel.tsx")).WorkspacePanel,
);
