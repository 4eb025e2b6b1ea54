/*
 * Centres a large spinner, under a test id that the caller chooses.
 */
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";

export function MarketplaceLoading({ testId }: { testId: string }) {
  return (
    <div data-testid={testId} className="m-auto">
      <LoadingSpinner size="large" />
    </div>
  );
}
