import { LLMMetadataClient, type Page } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";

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

function onAgentServer({ backend }: ActiveBackend) {
  const client = new LLMMetadataClient(getAgentServerClientOptions(backend));
  const fetchVerifiedModelsByProvider = async (): Promise<VerifiedModels> =>
    (await client.getVerifiedModels()) ?? {};
  return {
    /** Empty on a cloud, whose models say themselves whether they are verified. */
    fetchVerifiedModelsByProvider,

    async searchModels(
      search: ModelSearch = {},
      knownVerifiedModels?: VerifiedModels | null,
    ): Promise<Page<ModelItem>> {
      const provider = search.provider__eq;
      if (!provider) return toPage<ModelItem>([], search);
      const [ids, verifiedModels] = await Promise.all([
        client.getModels(),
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
      const [listed, verifiedModels] = await Promise.all([
        client.getProviders(),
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
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  function search<Item>(
    kind: "models" | "providers",
    { page_id, limit, query, verified__eq, provider__eq }: ModelSearch = {},
  ): Promise<Page<Item>> {
    const given = Object.entries({ page_id, limit, query, verified__eq, provider__eq })
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => [name, String(value)]);
    const suffix = given.length > 0 ? `?${new URLSearchParams(given)}` : "";
    const path = `/api/v1/config/${kind}/search${suffix}`;
    return callCloudProxy({ ...cloud, method: "GET", path });
  }
  return {
    fetchVerifiedModelsByProvider: async () => ({}),
    searchModels: (wanted) => search("models", wanted),
    searchProviders: (wanted) => search("providers", wanted),
  };
}

/**
 * The language models and providers that a backend knows. Whoever has the verified models already
 * hands them in and so spares a request; null stands for none.
 */
export const ConfigService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
