/*
 * Chooses between the server's marketplaces, a spinner, an error and the built-in catalogue.
 */
import { useMarketplaces } from "#/hooks/marketplaces/use-marketplaces.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { BuiltInView } from "./built-in-view.tsx";
import { MarketplaceLoadError } from "./marketplace-load-error.tsx";
import { MarketplaceLoading } from "./marketplace-loading.tsx";
import { MarketplacesView } from "./marketplaces-view.tsx";

/** Shows what comes with the page where the backend keeps no marketplaces. */
export function MarketplaceScreen() {
  const { data: marketplaces, isLoading, error, refetch } = useMarketplaces();
  // Data comes first, so marketplaces already loaded stay on screen even if a later refetch fails.
  // An empty list counts as data too.
  if (marketplaces) return <MarketplacesView marketplaces={marketplaces} />;
  if (isLoading) return <MarketplaceLoading testId="marketplace-sources-loading" />;
  // A 404 is taken to mean that the backend has no marketplaces, and leads to the built-in view.
  // Other errors are shown with a retry.
  if (error && !isSdkHttpStatusError(error, 404)) {
    return (
      <MarketplaceLoadError
        testId="marketplace-sources-load-error"
        error={error}
        onRetry={refetch}
      />
    );
  }
  return <BuiltInView />;
}
