import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";

/** As high as the line that it stands in. */
export const BusySign = () => (
  <LoadingSpinner
    size="small"
    className="size-3.5 shrink-0"
    outerClassName="size-3.5 motion-reduce:animate-none"
  />
);
