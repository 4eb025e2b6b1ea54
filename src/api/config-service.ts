import { LLMMetadataClient, type Page } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import { callCloudProxy } from "./cloud/proxy.ts";

/** Provider to the names of its verified models, without the provider in front. */
export type VerifiedModels = Record<string, string[]>;

export type ModelItem = {
  provider: string | null;
  /** Without the provider in front. */
  name: string;
  verified: boolean;
  /** These two only a cloud knows. */
  free: boolean;
  default: boolean;
};

export type ProviderItem = { name: string; verified: boolean };

export type ProviderSearch = {
  page_id?: string;
  limit?: number;
  /** Part of a name. */
  query?: string;
  verified__eq?: boolean;
};

export type ModelSearch = ProviderSearch & { provider__eq?: string };

const openClient = () => new LLMMetadataClient(getAgentServerClientOptions());

function searchCloud<Item>(kind: "models" | "providers", search: ModelSearch): Promise<Page<Item>> {
  const { page_id, limit, query, verified__eq, provider__eq } = search;
  const given = Object.entries({ page_id, limit, query, verified__eq, provider__eq })
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => [name, String(value)]);
  const suffix = given.length > 0 ? `?${new URLSearchParams(given)}` : "";
  return callCloudProxy({ method: "GET", path: `/api/v1/config/${kind}/search${suffix}` });
}

/** An agent server gives its whole catalogue at once, so there is one page. */
function toPage<Item extends ProviderItem>(
  items: Item[],
  { query = "", verified__eq, limit = 0 }: ProviderSearch,
): Page<Item> {
  const found = items.filter(
    ({ name, verified }) =>
      name.toLowerCase().includes(query.toLowerCase()) &&
      (verified__eq === undefined || verified === verified__eq),
  );
  return { items: limit > 0 ? found.slice(0, limit) : found, next_page_id: null };
}

/** Empty on a cloud, whose models say themselves whether they are verified. */
export async function fetchVerifiedModelsByProvider(): Promise<VerifiedModels> {
  return isCloudActive() ? {} : ((await openClient().getVerifiedModels()) ?? {});
}

/**
 * The language models and providers that the active backend knows. Whoever has the verified models
 * already hands them in and so spares a request; null stands for none.
 */
export const ConfigService = {
  async searchModels(
    search: ModelSearch = {},
    knownVerifiedModels?: VerifiedModels | null,
  ): Promise<Page<ModelItem>> {
    if (isCloudActive()) return searchCloud("models", search);
    const provider = search.provider__eq;
    if (!provider) return toPage<ModelItem>([], search);
    const [ids, verifiedModels] = await Promise.all([
      openClient().getModels(),
      knownVerifiedModels === undefined ? fetchVerifiedModelsByProvider() : knownVerifiedModels,
    ]);

    const verifiedNames = new Set(verifiedModels?.[provider]);
    const prefix = `${provider}/`;
    const otherNames = (ids ?? [])
      .filter((id) => id.startsWith(prefix))
      .map((id) => id.slice(prefix.length))
      .filter((name) => name && !verifiedNames.has(name));
    const items = [...verifiedNames, ...otherNames].map((name) => ({
      provider,
      name,
      verified: verifiedNames.has(name),
      free: false,
      default: false,
    }));
    return toPage(items, search);
  },

  async searchProviders(
    search: ProviderSearch = {},
    knownVerifiedModels?: VerifiedModels | null,
  ): Promise<Page<ProviderItem>> {
    if (isCloudActive()) return searchCloud("providers", search);
    const [listed, verifiedModels] = await Promise.all([
      openClient().getProviders(),
      knownVerifiedModels === undefined ? fetchVerifiedModelsByProvider() : knownVerifiedModels,
    ]);
    const verified = new Set(Object.keys(verifiedModels ?? {}));
    const names = new Set([...verified, ...(listed ?? [])]);
    return toPage(
      [...names].map((name) => ({ name, verified: verified.has(name) })),
      search,
    );
  },
};
