/*
 * Wraps the larger pieces of the overview so that the module of each is fetched by its own dynamic
 * import, apart from the code that refers to it here.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Most conversations are read without any of them.

export const OverviewAside = createLaterComponent(
  async () => (await import("./panel/overview-aside.tsx")).OverviewAside,
);

export const ConversationOverviewDrawer = createLaterComponent(
  async () =>
    (await import("./drawer/conversation-overview-drawer.tsx")).ConversationOverviewDrawer,
);

export const ConversationOverviewPanel = createLaterComponent(
  async () => (await import("./panel/conversation-overview-panel.tsx")).ConversationOverviewPanel,
);
