/*
 * Wraps the project sidebar so that its module is imported dynamically.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const LaterProjectSidebar = createLaterComponent(
  async () => (await import("./project-sidebar.tsx")).ProjectSidebar,
);
