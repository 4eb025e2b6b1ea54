/*
 * Wraps the panel and its narrow-window view so that a dynamic import brings in each module.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const WorkspacePanel = createLaterComponent(
  async () => (await import("./workspace-panel.tsx")).WorkspacePanel,
);

export const MobilePanelView = createLaterComponent(
  async () => (await import("./mobile-panel-view.tsx")).MobilePanelView,
);
