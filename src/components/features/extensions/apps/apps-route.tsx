import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { ExtensionsPage } from "../extensions-page.tsx";

/** What it asks, and how its cards look, no other page needs. */
const AppsScreen = createLaterComponent(
  async () => (await import("./apps-screen.tsx")).AppsScreen,
  { isContent: true },
);

export function AppsRoute() {
  return (
    <ExtensionsPage testId="tavrel-extensions-screen">
      <AppsScreen fallback={<LoadingSpinner size="large" className="m-auto" />} />
    </ExtensionsPage>
  );
}
