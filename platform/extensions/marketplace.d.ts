export interface CatalogPlugin {
  name: string;
  /** "./plugins/…" for a plugin of this package, else an address. */
  source: string;
  description?: string;
  category?: string;
  keywords?: readonly string[];
}

export interface CatalogApp {
  id: string;
  name: string;
  description: string;
  beta?: boolean;
  /** Path inside this package, with "./" in front. */
  source: string;
}

export const PLUGINS_MARKETPLACE: { readonly plugins: readonly CatalogPlugin[] };
export const APPS_CATALOG: readonly CatalogApp[];
