/*
 * Reads the secrets of a backend in one request and filters them by name in the browser, so a
 * changed search text asks the server nothing.
 */
import type { SecretSummary } from "@velquin/agent-server-client";
import { useMemo } from "react";
import { connect } from "#/api/connect.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";

/**
 * One shared array, so that the memo below isn't computed anew on each render while there is no
 * data.
 */
const NO_SECRETS: SecretSummary[] = [];
const doNothing = () => {};

/** The names of the stored secrets. They come in one piece, in the form that paged lists have. */
export function useSearchSecrets({ nameContains = "", enabled = true } = {}) {
  const {
    data: secrets = NO_SECRETS,
    isLoading,
    isError,
    refetch,
  } = useBackendList(
    SECRETS_QUERY_KEYS.all,
    (environment) => connect(environment, SecretsService).getSecrets(),
    { enabled },
  );
  const data = useMemo(() => {
    const text = nameContains.toLowerCase();
    // Case doesn't matter: "git" finds "MY_GIT_KEY". Without a text the list itself is returned,
    // not a copy.
    return text ? secrets.filter(({ name }) => name.toLowerCase().includes(text)) : secrets;
  }, [secrets, nameContains]);
  return {
    data,
    isLoading,
    isError,
    refetch,
    hasNextPage: false,
    isFetchingNextPage: false,
    fetchNextPage: doNothing,
    onLoadMore: doNothing,
  };
}
