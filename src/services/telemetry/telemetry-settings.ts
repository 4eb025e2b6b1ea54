import { dropUndefined } from "#/utils/data/drop-undefined.ts";

declare global {
  /** True where whoever runs the page has switched its analytics off. */
  var __AGENT_TAVREL_DO_NOT_TRACK__: unknown;
}

/** Where events go. What is absent or empty comes from the built-in settings. */
export type TelemetryConfig = { apiKey?: string; apiHost?: string; uiHost?: string };

const { VITE_POSTHOG_API_KEY, VITE_POSTHOG_HOST, VITE_POSTHOG_UI_HOST } = import.meta
  .env as Partial<Record<string, string>>;

/** Named when the page is built. Without a key there is neither a client nor a request. */
const DEFAULT_POSTHOG_API_KEY = VITE_POSTHOG_API_KEY || "";
export const DEFAULT_POSTHOG_HOST = VITE_POSTHOG_HOST || "https://analytics.velquin.example";
const DEFAULT_POSTHOG_UI_HOST = VITE_POSTHOG_UI_HOST || "https://analytics-app.velquin.example";

let config: TelemetryConfig = {};
let isSwitchedOff = false;

/** False switches telemetry off. Answers whether it was off before. */
export function changeTelemetrySettings(changes: TelemetryConfig | false): boolean {
  const wasSwitchedOff = isSwitchedOff;
  isSwitchedOff = changes === false;
  if (changes) config = { ...config, ...dropUndefined(changes) };
  return wasSwitchedOff;
}

/** Null without a key. */
export function getTelemetryConfig(): Required<TelemetryConfig> | null {
  const apiKey = config.apiKey || DEFAULT_POSTHOG_API_KEY;
  if (!apiKey) return null;
  return {
    apiKey,
    apiHost: config.apiHost || DEFAULT_POSTHOG_HOST,
    uiHost: config.uiHost || DEFAULT_POSTHOG_UI_HOST,
  };
}

/** Whoever runs the page wants no request of this kind at all. */
export function isTelemetryHardDisabled(): boolean {
  return isSwitchedOff || globalThis.__AGENT_TAVREL_DO_NOT_TRACK__ === true;
}

export function isDoNotTrackEnabled(): boolean {
  if (isTelemetryHardDisabled()) return true;
  if (typeof window === "undefined") return false;
  const { doNotTrack } = window as { doNotTrack?: unknown };
  return window.navigator.doNotTrack === "1" || doNotTrack === "1";
}
