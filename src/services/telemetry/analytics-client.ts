import type { PostHog } from "posthog-js";
import { addTavrelEventProperties } from "./event-properties.ts";
import { isTelemetryEnabled } from "./telemetry-consent.ts";
import { getTelemetryConfig } from "./telemetry-settings.ts";

const POSTHOG_INSTANCE_NAME = "agent-tavrel";

/** Who the visitor already is to the product's website. */
export type TelemetryBootstrap = { distinctID: string; sessionID: string };

type Identity = { distinctId: string; properties: Record<string, string> };

let client: PostHog | null = null;
let starting: Promise<PostHog | null> | null = null;
let pendingBootstrap: TelemetryBootstrap | undefined;

/** Undefined until it is known whether a user of a cloud is signed in. */
let identity: Identity | null | undefined;
/** The one that the client was last told. */
let appliedIdentity: Identity | null | undefined;

/** The client takes it over when it starts, and never again. */
export function setPendingTelemetryBootstrap(bootstrap?: TelemetryBootstrap): void {
  pendingBootstrap = bootstrap;
}

async function startClient(): Promise<PostHog | null> {
  // The build that can't load code from elsewhere.
  const { default: posthog } = await import("posthog-js/no-external");
  const config = getTelemetryConfig();
  // The user may have refused while the library was loading.
  if (!config || !isTelemetryEnabled()) return null;
  client = posthog.init(
    config.apiKey,
    {
      api_host: config.apiHost,
      ui_host: config.uiHost,
      opt_out_capturing_by_default: true,
      persistence: "localStorage",
      persistence_name: POSTHOG_INSTANCE_NAME,
      consent_persistence_name: `${POSTHOG_INSTANCE_NAME}-consent`,
      person_profiles: "always",
      capture_pageview: "history_change",
      capture_pageleave: false,
      autocapture: false,
      disable_session_recording: true,
      // The desktop window is steered by a program, and would be taken for a bot.
      opt_out_useragent_filter: true,
      // Else the analytics project could switch on what is off here.
      advanced_disable_flags: true,
      // The title of a conversation comes from what the user wrote; the type may be that of a bot.
      property_denylist: ["title", "$browser_type"],
      bootstrap: pendingBootstrap,
      before_send: addTavrelEventProperties,
    },
    POSTHOG_INSTANCE_NAME,
  );
  pendingBootstrap = undefined;
  restoreConsent(client);
  applyIdentity(client);
  return client;
}

/** The client's own switch follows the user's choice. */
function restoreConsent(posthog: PostHog): void {
  if (isTelemetryEnabled()) posthog.opt_in_capturing({ captureEventName: false });
  else posthog.opt_out_capturing();
}

/** The next events belong to somebody else, on the same device unless that is forgotten, too. */
function resetClient(posthog: PostHog, { forgetsDevice = false } = {}): void {
  // A client that is reset while it captures complains in the console.
  posthog.opt_out_capturing();
  posthog.reset(forgetsDevice);
  appliedIdentity = undefined;
  restoreConsent(posthog);
}

/** The id of the user that the client was told; none for an anonymous one. */
function getUserId(posthog: PostHog): unknown {
  return posthog.get_property("$user_id");
}

function applyIdentity(posthog: PostHog): void {
  if (identity === undefined || !isTelemetryEnabled()) return;
  const userId = getUserId(posthog);
  if (userId && userId !== identity?.distinctId) resetClient(posthog);
  if (identity && (identity !== appliedIdentity || getUserId(posthog) !== identity.distinctId)) {
    posthog.identify(identity.distinctId, identity.properties);
  }
  appliedIdentity = identity;
}

/**
 * The analytics client, which is loaded on first use. Null without consent, without a key, and when
 * the library does not load.
 */
export async function initializePostHogClient(): Promise<PostHog | null> {
  if (client) return client;
  if (!isTelemetryEnabled() || !getTelemetryConfig()) return null;
  starting ??= startClient()
    .catch(() => null)
    .finally(() => (starting = null));
  return starting;
}

/** Null when the user has not agreed, or no longer agrees once the client has loaded. */
export async function getPostHogForConsentedCapture(): Promise<PostHog | null> {
  const posthog = await initializePostHogClient();
  if (!posthog || !isTelemetryEnabled()) return null;
  if (posthog.has_opted_out_capturing()) restoreConsent(posthog);
  applyIdentity(posthog);
  return posthog;
}

/** Follows a change of what the user or the operator allows. */
export function updateClientConsent(): void {
  if (!client) return;
  restoreConsent(client);
  applyIdentity(client);
}

/** Stops the client, if it runs. Answers under which id it has sent events. */
export async function revokeClientConsent({ forgetsDevice = false } = {}): Promise<string | null> {
  const posthog = client ?? (await starting);
  if (!posthog) return null;
  const distinctId = posthog.get_distinct_id();
  if (forgetsDevice || getUserId(posthog)) resetClient(posthog, { forgetsDevice });
  else restoreConsent(posthog);
  return distinctId;
}

function isSameIdentity(one: Identity | null | undefined, other: Identity | null): boolean {
  return one !== undefined && JSON.stringify(one) === JSON.stringify(other);
}

/** Whose the next events are. Null: nobody's that is signed in to a cloud. */
export function setTelemetryIdentity(
  distinctId: string | null,
  properties: Record<string, string> = {},
): void {
  const next = distinctId === null ? null : { distinctId, properties };
  if (isSameIdentity(identity, next)) return;
  identity = next;
  if (client) applyIdentity(client);
}
