/*
 * Asks the backends that offer accounts for their organisations, one query per cloud, and folds
 * the answers into a record keyed by backend id. The queries are built from the filtered list and
 * combined by position in that same list, so both steps depend on its order. Each query result
 * becomes a flat entry with defaults for missing data, which lets callers read it before an answer
 * has come.
 */
import { useQueries, type UseQueryResult } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import {
  type CloudOrganization,
  type CloudOrganizationList,
  getUsableCloudOrganizations,
} from "#/api/cloud/organization-service.api.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

export type CloudOrganizationsEntry = {
  backend: Backend;
  isLoading: boolean;
  isSuccess: boolean;
  isFetching: boolean;
  isError: boolean;
  /** The cloud turned the account away the last time it was asked. */
  isAuthorizationError: boolean;
  /** Also true when an answer is there and a later one failed. */
  hasData: boolean;
  refetch: () => Promise<unknown>;
  /**
   * Empty before the first answer as well as for a cloud that lists none; `hasData` tells the two
   * apart.
   */
  orgs: CloudOrganization[];
  currentOrgId: string | null;
};

/**
 * React Query counts earlier failures from 0, so failures 0 and 1 allow another try and 2 doesn't:
 * three requests at most per fetch. A 401 or 403 ends it at once.
 */
const MAX_RETRIES = 2;

function isAuthorizationError(error: unknown): boolean {
  const status = getHttpStatus(error);
  return status === 401 || status === 403;
}

/** The organisations of every registered cloud, by the backend's id. */
export function useAllCloudOrganizations(): Record<string, CloudOrganizationsEntry> {
  const { backends } = useActiveBackendContext();
  const clouds = backends.filter((backend) => offers(backend, "accounts"));
  return useQueries({
    queries: clouds.map((backend) => ({
      ...QUIET_QUERY_OPTIONS,
      queryKey: ["cloud-organizations", backend.id, backend.connectionRevision ?? 0],
      queryFn: () => getUsableCloudOrganizations(backend),
      retry: (failures: number, error: unknown) =>
        failures < MAX_RETRIES && !isAuthorizationError(error),
      retryOnMount: false,
      refetchOnWindowFocus: false,
    })),
    combine: (queries) =>
      Object.fromEntries(
        queries.flatMap((query, index) => {
          // Results come in the order of the queries, so the index leads back to the cloud.
          const backend = clouds[index];
          return backend ? [[backend.id, toEntry(backend, query)]] : [];
        }),
      ),
  });
}

function toEntry(
  backend: Backend,
  query: UseQueryResult<CloudOrganizationList>,
): CloudOrganizationsEntry {
  const { isLoading, isSuccess, isFetching, isError, error, refetch, data } = query;
  return {
    backend,
    isLoading,
    isSuccess,
    isFetching,
    isError,
    isAuthorizationError: isAuthorizationError(error),
    hasData: data !== undefined,
    refetch,
    orgs: data?.items ?? [],
    currentOrgId: data?.currentOrgId ?? null,
  };
}
