/*
 * Takes over the identity that a visitor brings along in the address, and hands it to whoever
 * starts the analytics. The address is read first and cleaned before its token is checked, so a
 * refused token disappears from it, too. An accepted handoff is copied to the tab's session
 * storage, where the next load without a valid one picks it up and removes it. Used nonces are
 * kept in local storage and in memory until they expire, which is what makes a token work only
 * once.
 */
import type { TelemetryBootstrap } from "#/services/telemetry/analytics-client.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";

/** The product's website may send a visitor on with the identity that its analytics knows. */
const ANALYTICS_HANDOFF_PARAM = "vq_ph_handoff";
/**
 * The order matters: readHandoffFromUrl takes the values apart by position.
 */
const ADDRESS_PARAMS = [ANALYTICS_HANDOFF_PARAM, "distinct_id", "session_id"] as const;

const ANALYTICS_BOOTSTRAP_STORAGE_KEY = "posthog_bootstrap";
const CONSUMED_HANDOFF_NONCES_KEY = `${ANALYTICS_BOOTSTRAP_STORAGE_KEY}:consumed_nonces`;
const MAX_CONSUMED_HANDOFF_NONCES = 100;
const MAX_ID_LENGTH = 256;
const MAX_ATTRIBUTION_LENGTH = 80;

const HANDOFF_ATTRIBUTION_FIELDS = [
  "utm_source",
  "utm_medium",
  "utm_campaign",
  "landing_page_category",
  "cta_id",
  "cta_surface",
  "referring_domain_category",
] as const;

type WebsiteAttribution = Partial<Record<(typeof HANDOFF_ATTRIBUTION_FIELDS)[number], string>>;
type AnalyticsHandoff = {
  bootstrap: TelemetryBootstrap;
  attribution?: WebsiteAttribution;
  /** Milliseconds since 1970; absent when the ids came without a token. */
  exp?: number;
  nonce?: string;
};

/**
 * Storage can hold anything, so the shape is checked before a stored value is used as an identity.
 */
function isBootstrap(value: unknown): value is TelemetryBootstrap {
  return (
    isRecord(value) && typeof value.distinctID === "string" && typeof value.sessionID === "string"
  );
}

function sanitizeAttribution(value: unknown): WebsiteAttribution | undefined {
  if (!isRecord(value)) return undefined;
  // Walks the known fields, not the given ones, so unknown keys can't get in. Text is trimmed
  // before it is cut: 100 characters become 80, and blank text drops the field.
  const entries = HANDOFF_ATTRIBUTION_FIELDS.flatMap((field) => {
    const text = value[field];
    const trimmed = typeof text === "string" ? text.trim() : "";
    return trimmed ? [[field, trimmed.slice(0, MAX_ATTRIBUTION_LENGTH)]] : [];
  });
  return entries.length > 0 ? (Object.fromEntries(entries) as WebsiteAttribution) : undefined;
}

/** Also holds those that the browser did not store. */
const consumedNonces = new Map<string, number>();

/** Forgets what has expired: such a token is refused without it. */
function readConsumedNonces(): Map<string, number> {
  const stored = parseStoredJson(readBrowserStorage("localStorage", CONSUMED_HANDOFF_NONCES_KEY));
  // Object() turns a missing record into an empty one, and entries without a finite number are
  // dropped. Those in memory come last and win over stored ones with the same nonce.
  const entries = [...Object.entries(Object(stored) as object), ...consumedNonces].filter(
    (entry): entry is [string, number] => Number.isFinite(entry[1]) && entry[1] >= Date.now(),
  );
  return new Map(entries);
}

function markConsumed(nonce: string, expiry: number): void {
  // Has to come before the read below, which merges this map in; that is how the new nonce reaches
  // storage.
  consumedNonces.set(nonce, expiry);
  // Sorted by latest expiry, so beyond 100 those that expire soonest are left out of storage. This
  // page still knows its own from memory.
  const latest = [...readConsumedNonces()]
    .toSorted(([, one], [, other]) => other - one)
    .slice(0, MAX_CONSUMED_HANDOFF_NONCES);
  writeBrowserStorage(
    "localStorage",
    CONSUMED_HANDOFF_NONCES_KEY,
    JSON.stringify(Object.fromEntries(latest)),
  );
}

/**
 * Undoes base64url: the two replaced characters are all that atob doesn't know, and it accepts
 * missing padding. Bad base64, broken UTF-8 and bad JSON all end as undefined.
 */
function decodeToken(token: string): unknown {
  try {
    const bytes = Uint8Array.from(
      atob(token.replaceAll("-", "+").replaceAll("_", "/")),
      (character) => character.charCodeAt(0),
    );
    return JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes));
  } catch {
    return undefined;
  }
}

/** Each token works once. */
function parseHandoffToken(token: string): AnalyticsHandoff | null {
  const content = decodeToken(token);
  if (!isRecord(content) || content.v !== 1) return null;
  const { exp, nonce, distinct_id, session_id } = content;
  if (typeof exp !== "number" || exp < Date.now()) return null;
  if (!isFilledText(nonce) || !isFilledText(distinct_id) || !isFilledText(session_id)) return null;
  // The nonce is marked only after every other check, so a malformed or expired token doesn't use
  // up a place.
  if (readConsumedNonces().has(nonce)) return null;
  markConsumed(nonce, exp);
  return {
    bootstrap: {
      distinctID: distinct_id.slice(0, MAX_ID_LENGTH),
      sessionID: session_id.slice(0, MAX_ID_LENGTH),
    },
    attribution: sanitizeAttribution(content.attribution),
    exp,
    nonce,
  };
}

/** The address bar must not keep the identity: people copy links from it. */
function removeFromAddress(query: URLSearchParams, fragment: URLSearchParams): void {
  for (const name of ADDRESS_PARAMS) {
    query.delete(name);
    fragment.delete(name);
  }
  const search = query.size > 0 ? `?${query}` : "";
  const hash = fragment.size > 0 ? `#${fragment}` : "";
  // The router keeps its own notes in the entry's state.
  window.history.replaceState(window.history.state, "", window.location.pathname + search + hash);
}

function readHandoffFromUrl(): AnalyticsHandoff | null {
  const query = new URLSearchParams(window.location.search);
  const fragment = new URLSearchParams(window.location.hash.slice(1));
  // The fragment wins over the query. Only a missing parameter falls through to the query; an
  // empty one in the fragment doesn't.
  const [token, distinctID, sessionID] = ADDRESS_PARAMS.map(
    (name) => fragment.get(name) ?? query.get(name),
  );
  if (!token && !(distinctID && sessionID)) return null;
  removeFromAddress(query, fragment);

  const ids = distinctID && sessionID ? { bootstrap: { distinctID, sessionID } } : null;
  // A token decides alone: if it is refused, plain ids beside it are not used instead.
  const handoff = token ? parseHandoffToken(token) : ids;
  if (handoff) {
    const text = JSON.stringify(handoff);
    writeBrowserStorage("sessionStorage", ANALYTICS_BOOTSTRAP_STORAGE_KEY, text);
  }
  return handoff;
}

/** What an earlier load of this tab was sent, once. */
function takeStoredHandoff(): AnalyticsHandoff | null {
  const text = readBrowserStorage("sessionStorage", ANALYTICS_BOOTSTRAP_STORAGE_KEY);
  if (text === null) return null;
  // Removed before it is checked, so a damaged or expired copy isn't tried again at the next load.
  writeBrowserStorage("sessionStorage", ANALYTICS_BOOTSTRAP_STORAGE_KEY, null);
  const stored = parseStoredJson(text);
  // A bare pair of ids, without the handoff around it, is accepted as well.
  if (isBootstrap(stored)) return { bootstrap: stored };
  if (!isRecord(stored) || !isBootstrap(stored.bootstrap)) return null;
  if (typeof stored.exp === "number" && stored.exp < Date.now()) return null;
  return { bootstrap: stored.bootstrap, attribution: sanitizeAttribution(stored.attribution) };
}

/** The identity and the campaign with which the visitor came; null for whoever came without. */
export function readAnalyticsBootstrap(): AnalyticsHandoff | null {
  // Storage is touched only when the address gave nothing, so the copy just written waits for the
  // next load.
  return readHandoffFromUrl() ?? takeStoredHandoff();
}
