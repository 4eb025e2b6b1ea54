// First, since it fixes the order of the layers that the styles of components belong to.
import "#/styles/page.css";
import { DirectionProvider } from "@base-ui/react/direction-provider";
import interLatin from "@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url";
import { lazy, type ReactNode, useLayoutEffect } from "react";
import {
  Links,
  Meta,
  Outlet,
  Scripts,
  ScrollRestoration,
  useMatches,
  useRouteError,
} from "react-router";
import { BootstrapGate } from "#/components/features/bootstrap/bootstrap-gate.tsx";
import { RouteErrorScreen } from "#/components/features/root-layout/route-error-screen.tsx";
import { AgentServerUIRoot } from "#/components/providers/agent-server-ui-root.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { Toaster } from "#/components/shared/toaster.tsx";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";
import { useDocumentLanguage } from "#/hooks/page/use-document-language.ts";
import {
  applyColorTheme,
  COLOR_THEME_BOOTSTRAP_SCRIPT,
  readPersistedColorTheme,
} from "#/themes/color-theme/color-theme-runtime.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";
// Nearly every page needs it: so it comes with this file, not after it.
import "#/components/features/root-layout/root-layout.tsx";

const Onboarding = lazy(async () => {
  const [{ OnboardingModal }, { OrganizationSelection }] = await Promise.all([
    import("#/components/features/onboarding/onboarding-modal.tsx"),
    import("#/components/features/organizations/organization-gate.tsx"),
  ]);
  const Onboarding = ({ onClose }: { onClose: () => void }) => (
    <>
      <OrganizationSelection />
      <OnboardingModal onClose={onClose} />
    </>
  );
  return { default: Onboarding };
});

const FocusKeeper = createLaterComponent(
  async () => (await import("#/components/shared/modals/focus-keeper.ts")).FocusKeeper,
);

/** Takes over from the script in the head. Before the paint: afterwards would be a frame too late. */
function ColorThemeApplier() {
  useLayoutEffect(() => applyColorTheme(readPersistedColorTheme()), []);
  return null;
}

export function meta() {
  return [{ title: "Velquin" }, { name: "description", content: "Let's Start Building!" }];
}

/** Without an origin, as in the served page: React would else add the link a second time. */
const interLatinPath = new URL(interLatin, "http://page").pathname;

export function links() {
  return [
    { rel: "icon", type: "image/svg+xml", href: buildAgentTavrelPath("/favicon.svg") },
    { rel: "manifest", href: buildAgentTavrelPath("/site.webmanifest") },
    // The page's own letters come with its first texts, not after them.
    { rel: "preload", as: "font", href: interLatinPath, crossOrigin: "anonymous" },
  ];
}

export function Layout({ children }: { children: ReactNode }) {
  return (
    // The script in the head sets an inline colour scheme on this element before React sees it.
    <html lang="en" suppressHydrationWarning>
      <head>
        <meta charSet="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
        {/* The browser would look up the host of every link, and a host's name can carry data out. */}
        <meta httpEquiv="x-dns-prefetch-control" content="off" />
        <Meta />
        <Links />
        <script dangerouslySetInnerHTML={{ __html: COLOR_THEME_BOOTSTRAP_SCRIPT }} />
      </head>
      <body data-agent-server-ui="" className="m-0">
        <AgentServerUIRoot contentClassName="h-dvh min-h-0">
          <ColorThemeApplier />
          {children}
          <Toaster />
          <div id="modal-portal-exit" />
        </AgentServerUIRoot>
        <ScrollRestoration />
        <Scripts />
      </body>
    </html>
  );
}

/** The page is served as an empty frame in the user's colours. */
export function HydrateFallback() {
  return null;
}

/** For a failure of what stands around the pages: each of them has the frame to fall back to. */
export function ErrorBoundary() {
  return (
    <NavigationContextProvider>
      <RouteErrorScreen error={useRouteError()} />
    </NavigationContextProvider>
  );
}

export default function App() {
  const direction = useDocumentLanguage();
  // The developers' page needs no server.
  const isKit = useMatches().some(({ id }) => id === "routes/kit");
  return (
    <DirectionProvider direction={direction}>
      <FocusKeeper />
      {isKit ? (
        <Outlet />
      ) : (
        <BootstrapGate renderOnboarding={(onClose) => <Onboarding onClose={onClose} />}>
          <Outlet />
        </BootstrapGate>
      )}
    </DirectionProvider>
  );
}
