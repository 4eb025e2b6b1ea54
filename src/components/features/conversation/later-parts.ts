import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Nobody needs them to read the conversation or to write to it.

export const SidePanel = createLaterComponent(
  async () => (await import("./side-panel.tsx")).SidePanel,
);

export const HeaderActions = createLaterComponent(
  async () => (await import("./header/header-actions.tsx")).HeaderActions,
);
