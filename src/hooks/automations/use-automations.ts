/*
 * Loads the automations of the active backend page by page and hands them out as one joined page.
 * An infinite query keeps the pages and repeats them at an interval; with readsAll an effect
 * fetches page after page until none is left or a request fails.
 */
import { keepPreviousData, useInfiniteQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import {
  type AutomationListParams,
  AutomationService,
} from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATIONS_QUERY_KEY } from "#/hooks/query-keys.ts";
import type { AutomationPage } from "#/types/automation.ts";
import { getNextOffset } from "#/utils/data/get-next-offset.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";

const AUTOMATIONS_PAGE_SIZE = 50;

/** Schedules and events start runs without anybody on the page having done a thing. */
export const AUTOMATION_REFRESH_INTERVAL_MS = 60_000;

/** An automation that has moved on between two requests is in both pages. */
function joinAutomationPages(pages: readonly AutomationPage[]): AutomationPage {
  // Two pages of 50 that share one automation give 99. The total is that of the last page, the one
  // fetched last; without pages it is 0.
  return {
    automations: uniqueById(pages.flatMap(({ automations }) => automations)),
    total: pages.at(-1)?.total ?? 0,
  };
}

type AutomationsOptions = Omit<AutomationListParams, "limit" | "offset"> & {
  pageSize?: number;
  enabled?: boolean;
  /** For whoever looks for something: it may stand on any page. */
  readsAll?: boolean;
};

/** The automations of the active backend, the newest first. */
export function useAutomations({
  pageSize = AUTOMATIONS_PAGE_SIZE,
  enabled = true,
  readsAll = false,
  ...params
}: AutomationsOptions = {}) {
  const active = useActiveBackend();
  const place = [active.backend.id, active.orgId];
  const query = useInfiniteQuery({
    queryKey: [...AUTOMATIONS_QUERY_KEY, { pageSize, ...params }, ...place],
    queryFn: ({ pageParam: offset }) =>
      connect(active, AutomationService).listAutomations({ ...params, limit: pageSize, offset }),
    initialPageParam: 0,
    getNextPageParam: ({ automations, total }, _pages, offset) =>
      getNextOffset(offset, automations, total),
    enabled,
    staleTime: 0,
    refetchInterval: AUTOMATION_REFRESH_INTERVAL_MS,
    placeholderData(previous, previousQuery) {
      // The 2 counts on AUTOMATIONS_QUERY_KEY having a single part: the params follow at 1, the
      // backend id at 2, the orgId at 3. Other params on the same backend keep the old list on
      // show meanwhile; another backend or organisation starts without one.
      const isSamePlace = place.every((part, index) => previousQuery?.queryKey[2 + index] === part);
      return isSamePlace ? keepPreviousData(previous) : undefined;
    },
  });
  const { data, hasNextPage, isFetching, isError, fetchNextPage } = query;
  // Turns false while a page is under way and true again after it, which makes the effect run for
  // the next one. Fetching a page during a refetch would cancel that refetch, and without the
  // check for an error a failing page would be requested over and over.
  const readsOn = enabled && readsAll && hasNextPage && !isFetching && !isError;
  useEffect(() => {
    if (readsOn) void fetchNextPage();
  }, [readsOn, fetchNextPage]);
  return { ...query, data: useMemo(() => data && joinAutomationPages(data.pages), [data]) };
}
