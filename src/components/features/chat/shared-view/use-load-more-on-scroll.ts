import { useEffect, useEffectEvent, useRef } from "react";
import { watchNearView } from "#/components/shared/near-view.ts";

/** For the element behind the last item: the next page is read when the reader comes near it. */
export function useLoadMoreOnScroll({
  hasNextPage,
  isFetchingNextPage,
  fetchNextPage,
}: {
  hasNextPage: boolean;
  isFetchingNextPage: boolean;
  fetchNextPage: () => unknown;
}) {
  const endRef = useRef<HTMLDivElement>(null);
  const load = useEffectEvent(fetchNextPage);
  // Watched anew after each page, which may bring nothing that can be seen.
  useEffect(() => {
    if (!endRef.current || !hasNextPage || isFetchingNextPage) return;
    return watchNearView(endRef.current, { onNear: () => void load() });
  }, [hasNextPage, isFetchingNextPage]);
  return endRef;
}
