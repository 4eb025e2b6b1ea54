/*
 * Puts the application's frame around its pages, and a reduced one around a page that has failed.
 * Normally everything sits behind the organisation gate, with the command menu and the dialogs
 * beside the layout. The error boundary renders without that gate, the setup guide and the
 * onboarding, but keeps the sidebar, so the user can still go elsewhere. It also watches the
 * active backend and opens the failed page again when that changes.
 */
import { useEffect, useState } from "react";
import { useLocation, useNavigate, useRouteError } from "react-router";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { CommandMenu } from "#/components/features/command-menu/command-menu.tsx";
import { OnboardingModalGate } from "#/components/features/onboarding/onboarding-modal-gate.tsx";
import { isOnboardingPreview } from "#/components/features/onboarding/onboarding-preview.ts";
import { OrganizationGate } from "#/components/features/organizations/organization-gate.tsx";
import { Frame } from "#/components/features/root-layout/frame.tsx";
import { RootLayout } from "#/components/features/root-layout/root-layout.tsx";
import { RouteErrorScreen } from "#/components/features/root-layout/route-error-screen.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { Sidebar } from "#/components/features/sidebar/sidebar.tsx";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { findListOfDetailPage } from "#/hooks/backends/use-backend-switch-redirect.ts";

/**
 * The import stands inside a function, so this module doesn't pull the guide in when it is
 * evaluated. The two below work the same way.
 */
const SuperAdminSetupGuide = createLaterComponent(
  async () =>
    (await import("#/components/features/setup-guide/super-admin-setup-guide.tsx"))
      .SuperAdminSetupGuide,
);

const ConversationPanel = createLaterComponent(
  async () =>
    (await import("#/components/features/conversation-panel/conversation-panel.tsx"))
      .ConversationPanel,
);

const NewProjectModalHost = createLaterComponent(
  async () =>
    (await import("#/components/features/new-project/new-project-modal-host.tsx"))
      .NewProjectModalHost,
);

/**
 * Built once, outside the components: both layouts get the same element, and a new render of the
 * route alone gives React no new sidebar to compare.
 */
const sidebar = <Sidebar panel={<ConversationPanel />} />;

export default function RootLayoutRoute() {
  const { search } = useLocation();
  return (
    <NavigationContextProvider>
      <OrganizationGate>
        <RootLayout sidebar={sidebar} />
        <CommandMenu />
        <NewProjectModalHost />
        <SuperAdminSetupGuide />
        {isOnboardingPreview(search) && <OnboardingModalGate />}
      </OrganizationGate>
    </NavigationContextProvider>
  );
}

/** The page may have failed over what one backend has answered, so the next one gets a new try. */
function useNewTryOnSwitch(): void {
  const scope = getBackendScopeKey(useActiveBackend());
  // Keeps the scope of the first render, the one in which the page failed; without a setter it
  // can't move along with the active backend.
  const [failedScope] = useState(scope);
  const location = useLocation();
  const navigate = useNavigate();
  // Whoever switches leaves such a page, and that must not be undone.
  const isLeft = findListOfDetailPage(location.pathname) !== null;
  useEffect(() => {
    // Going to the same location again makes the router try the page anew. It replaces the entry,
    // so Back needs no extra step, and hands the state over separately, because navigate doesn't
    // take it from the location.
    if (scope !== failedScope && !isLeft)
      void navigate(location, { replace: true, state: location.state as unknown });
  }, [scope, failedScope, isLeft, navigate, location]);
}

/** For a page that has failed: the frame stays, and with it the way to other pages and backends. */
export function ErrorBoundary() {
  useNewTryOnSwitch();
  return (
    <NavigationContextProvider>
      <Frame sidebar={sidebar}>
        <RouteErrorScreen error={useRouteError()} />
      </Frame>
      <CommandMenu />
      <NewProjectModalHost />
    </NavigationContextProvider>
  );
}
