import { DravApiError } from "../drav-api-error.ts";

export const DEFAULT_DRAV_API_BASE_URL = "https://api.digitalocean.com";

export const SESSIONS_PATH = "/v2/agents/sessions";

export type DravQuery = Record<string, string | number | null | undefined>;

/** A path in the base address stays in front. */
export function buildDravUrl(baseUrl: string, path: string, query: DravQuery = {}): string {
  const url = new URL(baseUrl.replace(/\/+$/, "") + path);
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined && value !== null && value !== "") {
      url.searchParams.set(name, String(value));
    }
  }
  return url.href;
}

/** An id comes from the page. One that is empty or made of dots would lead to another route. */
export function encodeId(id: string): string {
  if (/^\.{0,2}$/.test(id)) throw new DravApiError(`There is no "${id}" at DigitalOcean.`, 400);
  return encodeURIComponent(id);
}

export const sessionPath = (id: string): string => `${SESSIONS_PATH}/${encodeId(id)}`;
