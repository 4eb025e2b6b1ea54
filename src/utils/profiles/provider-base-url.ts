import { extractModelAndProvider } from "./model-id.ts";

const KNOWN_PROVIDER_DEFAULT_BASE_URLS = new Map([
  ["openai", ["https://api.openai.com", "https://api.openai.com/v1"]],
  ["moonshot", ["https://api.kimi.com/coding/v1"]],
]);

/** For comparing addresses that people have typed. */
export function normalizeBaseUrl(baseUrl: string): string {
  const { origin, pathname } = URL.canParse(baseUrl)
    ? new URL(baseUrl)
    : { origin: "", pathname: baseUrl.trim() };
  return origin + pathname.replace(/\/+$/, "");
}

/** Whether the address says nothing that the model's provider doesn't say already. */
export function isProviderDefaultBaseUrl(model: string, baseUrl: string): boolean {
  const { provider } = extractModelAndProvider(model);
  const defaults =
    KNOWN_PROVIDER_DEFAULT_BASE_URLS.get(provider) ??
    [...KNOWN_PROVIDER_DEFAULT_BASE_URLS.values()].flat();
  return defaults.includes(normalizeBaseUrl(baseUrl));
}
