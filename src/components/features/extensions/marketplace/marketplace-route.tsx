/*
 * Guards the marketplace page: it sends the user to the MCP page if the feature is off, and
 * otherwise shows the screen, which is imported separately.
 */
import { Navigate } from "react-router";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { ExtensionsPage } from "../extensions-page.tsx";
import { useMarketplaceEnabled } from "../use-extensions-nav-items.ts";

/** With the catalogues that come with the page. */
const MarketplaceScreen = createLaterComponent(
  async () => (await import("./marketplace-screen.tsx")).MarketplaceScreen,
  { isContent: true },
);

export function MarketplaceRoute() {
  const { isOn, isLoading } = useMarketplaceEnabled();
  // Waits for the loading to end, or a user whose feature is on could be sent away too early.
  // `replace` keeps this address out of the history, so going back does not lead into the redirect
  // again.
  if (!isOn && !isLoading) return <Navigate to="/mcp" replace />;
  return (
    <ExtensionsPage testId="marketplace-screen" isWide>
      <MarketplaceScreen fallback={<LoadingSpinner size="large" className="m-auto" />} />
    </ExtensionsPage>
  );
}
