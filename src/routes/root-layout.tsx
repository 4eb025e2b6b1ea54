import { useLocation, useRouteError } from "react-router";
import { OnboardingModalGate } from "#/components/features/onboarding/onboarding-modal-gate.tsx";
import { isOnboardingPreview } from "#/components/features/onboarding/onboarding-preview.ts";
import { OrganizationGate } from "#/components/features/organizations/organization-gate.tsx";
import { Frame } from "#/components/features/root-layout/frame.tsx";
import { RootLayout } from "#/components/features/root-layout/root-layout.tsx";
import { RouteErrorScreen } from "#/components/features/root-layout/route-error-screen.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { Sidebar } from "#/components/features/sidebar/sidebar.tsx";
import { NavigationContextProvider } from "#/context/navigation-context-provider.tsx";

const SuperAdminSetupGuide = createLaterComponent(
  async () =>
    (await import("#/components/features/setup-guide/super-admin-setup-guide.tsx"))
      .SuperAdminSetupGuide,
);

export default function RootLayoutRoute() {
  const { search } = useLocation();
  return (
    <NavigationContextProvider>
      <OrganizationGate>
        <RootLayout sidebar={<Sidebar />} />
        <SuperAdminSetupGuide />
        {isOnboardingPreview(search) && <OnboardingModalGate />}
      </OrganizationGate>
    </NavigationContextProvider>
  );
}

/** For a page that has failed: the frame stays, and with it the way to other pages. */
export function ErrorBoundary() {
  return (
    <NavigationContextProvider>
      <Frame sidebar={<Sidebar />}>
        <RouteErrorScreen error={useRouteError()} />
      </Frame>
    </NavigationContextProvider>
  );
}
