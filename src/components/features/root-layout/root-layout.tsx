/*
 * Renders the routed page inside the frame, with a notice from the server's config, and mounts a
 * fixed list of companions after it. The companions are siblings of the frame, not children of the
 * page, so they stay mounted when the outlet shows another route. The list is built once at module
 * level: building it during a render would create new component types and remount them each time.
 */
import { lazy, type ReactNode, Suspense } from "react";
import { Outlet } from "react-router";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useConfig } from "#/hooks/settings/use-config.ts";
import { Frame } from "./frame.tsx";

/**
 * `lazy` expects a module with a default export, so the named one is wrapped.
 */
const AlertBanner = lazy(async () => {
  const { AlertBanner } = await import("./alert-banner.tsx");
  return { default: AlertBanner };
});

/** Beside every page, and loaded after it: what works by itself, and what can open over any page. */
const companions = [
  createLaterComponent(async () => (await import("./page-focus.ts")).PageFocus),
  createLaterComponent(async () => (await import("./background-work.tsx")).BackgroundWork),
  createLaterComponent(
    async () => (await import("./environment-switch-overlay.tsx")).EnvironmentSwitchOverlay,
  ),
  createLaterComponent(
    async () => (await import("#/extensions/extensions-runner.tsx")).ExtensionsRunner,
    // An app's page is empty until the app runs.
    { isContent: () => /\/extensions\/[^/]/.test(location.pathname) },
  ),
  createLaterComponent(async () => (await import("./hook-question.tsx")).HookQuestion),
  createLaterComponent(async () => (await import("./missing-settings.tsx")).MissingSettings),
];

function Notice() {
  const { data: config } = useConfig();
  if (!config) return null;
  const { maintenance_start_time, faulty_models, error_message, updated_at } = config;
  // An empty array is truthy, hence the check of its length. Leaving here also means that the
  // banner's code is not requested until there is something to tell.
  if (!maintenance_start_time && faulty_models.length === 0 && !error_message) return null;
  return (
    <Suspense>
      <AlertBanner
        maintenanceStartTime={maintenance_start_time}
        faultyModels={faulty_models}
        errorMessage={error_message}
        updatedAt={updated_at}
      />
    </Suspense>
  );
}

/** The frame around whatever page the address names. */
export function RootLayout({ sidebar }: { sidebar: ReactNode }) {
  // Needs at least one character after the second slash: `/conversations/1` matches, the list at
  // `/conversations` or `/conversations/` doesn't.
  const isConversationPage = /^\/conversations\/[^/]/.test(useNavigation().currentPath);
  return (
    <>
      <Frame sidebar={sidebar} notice={<Notice />} isPageFramed={isConversationPage}>
        <Outlet />
      </Frame>
      {companions.map((Companion, index) => (
        <Companion key={index} />
      ))}
    </>
  );
}
