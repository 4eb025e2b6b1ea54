/*
 * Builds the query options for a backend's providers, a provider's models and the flags of Velquin
 * models. Each query first gets the verified models through one shared cache entry and hands them
 * to the catalogue calls. A common loop then joins the pages, and fails rather than return part of
 * a list. All keys end with the backend's scope, so one backend's results are never shown for
 * another.
 */
import { type QueryFunctionContext, queryOptions, skipToken } from "@tanstack/react-query";
import type { Page } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import {
  ConfigService,
  type ModelItem,
  type VerifiedModels,
} from "#/api/llm-profiles/config-service.ts";
import { connect } from "#/api/connect.ts";
import { CONFIG_CACHE_OPTIONS, VERIFIED_MODELS_QUERY_KEY } from "#/hooks/query-keys.ts";

const MAX_PAGINATION_DEPTH = 10;
/**
 * With ten pages at most, that makes 1000 models of a provider before the read fails as too deep.
 */
const MODEL_PAGE_SIZE = 100;

/**
 * Part of every key here. A new connection revision or organisation gives a new key, so what was
 * read before isn't reused; a missing revision counts as 0.
 */
const getScope = ({ backend, orgId }: ActiveBackend) =>
  [backend.id, backend.connectionRevision ?? 0, orgId] as const;

type CatalogRead<Item> = {
  readPage: (pageId: string | undefined) => Promise<Page<Item>>;
  /** Ends a read that nobody waits for any more. */
  signal: AbortSignal;
  tooDeepMessage: string;
  /** Absent: a list that leads in a circle is told by its depth. */
  repeatedMessage?: string;
};

/** Half a catalogue would make models look as if they were gone, so it is read whole or fails. */
async function readAllPages<Item>({
  readPage,
  signal,
  tooDeepMessage,
  repeatedMessage,
}: CatalogRead<Item>): Promise<Item[]> {
  const items: Item[] = [];
  const readPageIds = new Set<string>();
  let pageId: string | undefined;
  for (let depth = 0; depth < MAX_PAGINATION_DEPTH; depth++) {
    // Checked before each page, so a cancelled read asks for no further one.
    signal.throwIfAborted();
    const page = await readPage(pageId);
    items.push(...page.items);
    if (!page.next_page_id) return items;
    pageId = page.next_page_id;
    // Example: the first page leads to "2", that to "3", and that back to "2", which fails after
    // three reads. Without a message the loop goes on to the depth limit.
    if (repeatedMessage && readPageIds.has(pageId))
      throw new Error(`${repeatedMessage}: ${pageId}`);
    readPageIds.add(pageId);
  }
  // Reached when the tenth page still names a next one. A catalogue of exactly ten pages has
  // returned above.
  throw new Error(tooDeepMessage);
}

/** Shared by all lists, so that opening several asks once. */
function readVerifiedModels(
  { client, meta }: QueryFunctionContext,
  active: ActiveBackend,
): Promise<VerifiedModels> {
  // Lists opened together join one running request, and later ones use its result until it is
  // stale. The caller's signal isn't passed on, so closing one list doesn't end a read that others
  // wait for.
  return client.fetchQuery({
    queryKey: [...VERIFIED_MODELS_QUERY_KEY, ...getScope(active)],
    queryFn: () => connect(active, ConfigService).fetchVerifiedModelsByProvider(),
    staleTime: CONFIG_CACHE_OPTIONS.staleTime,
    meta,
  });
}

export function providersQuery(active: ActiveBackend) {
  return queryOptions({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["config", "providers", ...getScope(active)],
    async queryFn(context) {
      const verifiedModels = await readVerifiedModels(context, active);
      const catalog = connect(active, ConfigService);
      return readAllPages({
        readPage: (page_id) => catalog.searchProviders({ page_id }, verifiedModels),
        signal: context.signal,
        tooDeepMessage: `Too many pagination requests while fetching providers (depth=${MAX_PAGINATION_DEPTH})`,
        repeatedMessage: "Repeated page id while fetching providers",
      });
    },
  });
}

type ModelRead = Pick<CatalogRead<ModelItem>, "tooDeepMessage" | "repeatedMessage">;

async function readModels(
  context: QueryFunctionContext,
  active: ActiveBackend,
  provider: string,
  messages: ModelRead,
): Promise<ModelItem[]> {
  const verifiedModels = await readVerifiedModels(context, active);
  const catalog = connect(active, ConfigService);
  // An agent server has no pages, so that a limit would cut its catalogue.
  const limit = offers(active.backend, "accounts") ? MODEL_PAGE_SIZE : 0;
  // A limit of 0 stands for no limit.
  const search = { provider__eq: provider, limit };
  return readAllPages({
    readPage: (page_id) => catalog.searchModels({ ...search, page_id }, verifiedModels),
    signal: context.signal,
    ...messages,
  });
}

/**
 * Without a provider the query stays idle instead of asking for all models.
 */
export function providerModelsQuery(active: ActiveBackend, provider: string | null) {
  return queryOptions({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["config", "models", provider, ...getScope(active)],
    queryFn: provider
      ? (context) =>
          readModels(context, active, provider, {
            tooDeepMessage: `Too many pagination requests for provider ${provider}`,
          })
      : skipToken,
  });
}

/** The models of the product's own provider, of which a catalogue tells more than of others. */
export function velquinModelFlagsQuery(active: ActiveBackend) {
  // The "flags" part keeps this entry apart from the one providerModelsQuery makes for "velquin".
  // With no backend there is nothing to ask, so the query is skipped.
  return queryOptions({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["config", "models", "velquin", "flags", ...getScope(active)],
    queryFn: isNoBackend(active.backend)
      ? skipToken
      : (context) =>
          readModels(context, active, "velquin", {
            tooDeepMessage: `Too many pagination requests while fetching Velquin models (depth=${MAX_PAGINATION_DEPTH})`,
            repeatedMessage: "Repeated page id while fetching Velquin models",
          }),
    meta: { disableToast: true },
  });
}
