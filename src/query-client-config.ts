import {
  matchQuery,
  MutationCache,
  notifyManager,
  type Query,
  QueryCache,
  QueryClient,
} from "@tanstack/react-query";
import { recordBackendSuccess } from "#/api/backend-registry/health-store.ts";
import { isActiveCloudBackendAuthError } from "#/api/cloud/cloud-sign-in-refusals.ts";
import { QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { getHttpStatus, isTransientRequestError } from "#/utils/errors/transient-error-retry.ts";

/** What a query or mutation can tell about itself. */
type QueryMeta = {
  /** The screen shows the failure itself, or can do without the data. */
  disableToast?: boolean;
  /** Of a mutation: what has failed, where the server's reason alone doesn't tell. */
  failure?: I18nKey;
  /** The backend that is read. Each success shows that it is well. */
  backendId?: string;
};

declare module "@tanstack/react-query" {
  interface Register {
    queryMeta: QueryMeta;
    mutationMeta: QueryMeta;
  }
}

// Before the next event: the button of a form that is being saved has to be disabled by the time that
// the second press of a double click arrives.
notifyManager.setScheduler(queueMicrotask);

const FIRST_RETRY_DELAY_MS = 1000;
const MAX_RETRY_DELAY_MS = 30_000;
const MAX_TRANSIENT_RETRIES = 3;

export function isRateLimitError(error: unknown): boolean {
  return getHttpStatus(error) === 429;
}

/** Up to half less than the full delay, so that queries that failed together don't return together. */
export function getQueryRetryDelay(attemptIndex: number, error: unknown): number {
  const first = FIRST_RETRY_DELAY_MS * (isRateLimitError(error) ? 2 : 1);
  const full = Math.min(first * 2 ** attemptIndex, MAX_RETRY_DELAY_MS);
  return Math.round(full * (0.5 + Math.random() / 2));
}

/** A `retry` for what only a passing failure is worth asking again. */
export function shouldRetryTransientError(failureCount: number, error: unknown): boolean {
  return failureCount < MAX_TRANSIENT_RETRIES && isTransientRequestError(error);
}

/** What waits for the sign-in looks again whether it still holds. */
function handle401Error(error: unknown, client: QueryClient): void {
  if (getHttpStatus(error) !== 401) return;
  void client.invalidateQueries({ queryKey: QUERY_KEYS.AUTHENTICATED });
}

function isSilent(error: unknown, meta: QueryMeta | undefined): boolean {
  return Boolean(meta?.disableToast) || isActiveCloudBackendAuthError(error);
}

/** One backend that is down fails many queries at once, which is one piece of news. */
const shownErrors = new Set<string>();

/** A cache with the page's rules: who hears of a failure, and when it is tried again. */
export function createAgentServerQueryClient({
  showError = displayErrorToast,
  repeatAfterMs = 3000,
} = {}): QueryClient {
  const showMessage = (message: string) => showError(message || i18n.t(I18nKey.ERROR$GENERIC));

  /** So that a query that is read again and again doesn't repeat itself either. */
  const reportedErrors = new WeakMap<Query<unknown, unknown>, string>();

  function reportQueryError(error: unknown, query: Query<unknown, unknown>): void {
    const message = retrieveHttpErrorMessage(error);
    if (reportedErrors.get(query) === message) return;
    reportedErrors.set(query, message);
    if (shownErrors.has(message)) return;
    showMessage(message);
    shownErrors.add(message);
    setTimeout(() => shownErrors.delete(message), repeatAfterMs);
  }

  const client: QueryClient = new QueryClient({
    queryCache: new QueryCache({
      onError(error, query) {
        // Else the sign-in, once refused, would look again for ever.
        const isSignIn = matchQuery({ queryKey: QUERY_KEYS.AUTHENTICATED }, query);
        if (!isSignIn) handle401Error(error, client);
        const isStillShown = query.state.data !== undefined && isTransientRequestError(error);
        if (!isStillShown && !isSilent(error, query.meta)) reportQueryError(error, query);
      },
      onSuccess(_data, query) {
        reportedErrors.delete(query);
        if (query.meta?.backendId) recordBackendSuccess(query.meta.backendId);
      },
    }),
    mutationCache: new MutationCache({
      onError(error, _variables, _result, mutation) {
        handle401Error(error, client);
        if (isSilent(error, mutation.meta)) return;
        const failure = mutation.meta?.failure;
        const parts = [failure && i18n.t(failure), retrieveHttpErrorMessage(error)];
        showMessage(parts.filter(Boolean).join(": "));
      },
    }),
    defaultOptions: {
      // Most of it comes from this very machine, which answers without a network, too.
      queries: {
        retryDelay: getQueryRetryDelay,
        networkMode: "always",
        refetchOnReconnect: true,
      },
      mutations: { networkMode: "always" },
    },
  });
  return client;
}

let defaultClient: QueryClient | null = null;
let activeClient: QueryClient | null = null;

export function getDefaultQueryClient(): QueryClient {
  defaultClient ??= createAgentServerQueryClient();
  return defaultClient;
}

export function getQueryClient(): QueryClient {
  return activeClient ?? getDefaultQueryClient();
}

/** The default one when none is given. */
export function setActiveQueryClient(client?: QueryClient): QueryClient {
  activeClient = client ?? getDefaultQueryClient();
  return activeClient;
}

/** For code outside of components: whatever client is active at the moment of each access. */
export const queryClient = new Proxy({} as QueryClient, {
  get(_target, member) {
    const client = getQueryClient();
    const value: unknown = Reflect.get(client, member);
    return typeof value === "function" ? value.bind(client) : value;
  },
  set: (_target, member, value) => Reflect.set(getQueryClient(), member, value),
});
