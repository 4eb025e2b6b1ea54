/*
 * Collects what is sent along with analytics events. The setters each replace one of three
 * module-wide contexts, for the backend, the cloud user and the website, and
 * addTavrelEventProperties merges their latest values into an event when it passes through. It
 * also cuts addresses down and settles the deployment kind. Events therefore carry the context of
 * the moment they are processed, so a context has to be set before the events that need it.
 */
import type { CaptureResult } from "posthog-js";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import {
  AGENT_TAVREL_CLIENT_SOURCE,
  AGENT_TAVREL_CLIENT_VERSION,
  AGENT_TAVREL_PACKAGE_NAME,
} from "#/api/client-source.ts";

export type EventProperties = Record<string, unknown>;

type Version = string | null | undefined;

export type BackendTelemetryInput = {
  backendKind?: BackendKind | null;
  agentServerVersion?: Version;
  automationSdkVersion?: Version;
  backendVersion?: Version;
  connectionMethod?: string;
};

export type CloudTelemetryInput = {
  userId?: string | null;
  email?: string | null;
  orgId?: string | null;
};

/**
 * Takes unknown because it also reads the kind from an event's own properties. Null means that the
 * kind says nothing, which lets the caller look elsewhere.
 */
function getDeploymentKindForBackend(backendKind: unknown): "remote" | "local" | null {
  if (backendKind === "cloud") return "remote";
  return backendKind === "local" ? "local" : null;
}

/**
 * A missing or blank version becomes "unknown", while the optional texts below become null.
 */
const normalizeTelemetryVersion = (text: Version) => text?.trim() || "unknown";
const normalizeOptionalProperty = (text: string | null | undefined) => text?.trim() || null;

export function getBackendTelemetryProperties({
  backendKind = null,
  agentServerVersion,
  automationSdkVersion,
  backendVersion,
  connectionMethod,
}: BackendTelemetryInput): EventProperties {
  // The two server versions stand in for each other: with only agentServerVersion "1.2",
  // backend_version is "1.2" as well. Without a connection method its key is left out altogether.
  return {
    backend_kind: backendKind,
    deployment_kind: getDeploymentKindForBackend(backendKind),
    agent_server_version: normalizeTelemetryVersion(agentServerVersion || backendVersion),
    automation_sdk_version: normalizeTelemetryVersion(automationSdkVersion),
    backend_version: normalizeTelemetryVersion(backendVersion || agentServerVersion),
    ...(connectionMethod && { connection_method: connectionMethod }),
  };
}

function getCloudTelemetryProperties({ userId, email, orgId }: CloudTelemetryInput) {
  return {
    cloud_user_id: normalizeOptionalProperty(userId),
    cloud_user_email: normalizeOptionalProperty(email),
    cloud_org_id: normalizeOptionalProperty(orgId),
  };
}

const TAVREL_EVENT_PROPERTIES = {
  client_source: AGENT_TAVREL_CLIENT_SOURCE,
  client_version: AGENT_TAVREL_CLIENT_VERSION,
  package_name: AGENT_TAVREL_PACKAGE_NAME,
  package_version: AGENT_TAVREL_CLIENT_VERSION,
};

/**
 * Until a setter is called, events say null for the backend's kind and the cloud user, and
 * "unknown" for the versions.
 */
let backendContext = getBackendTelemetryProperties({});
let cloudContext = getCloudTelemetryProperties({});
let websiteAttribution: EventProperties = {};

export function setTelemetryBackendContext(input: BackendTelemetryInput): void {
  // Replaces the whole context: a field missing from the input falls back to its default and
  // doesn't keep its earlier value.
  backendContext = getBackendTelemetryProperties(input);
}

/** Null: no user of a cloud. */
export function setTelemetryCloudContext(input: CloudTelemetryInput | null): void {
  cloudContext = getCloudTelemetryProperties(input ?? {});
}

/** How the user came from the product's website. */
export function setTelemetryWebsiteAttribution(attribution: EventProperties = {}): void {
  websiteAttribution = attribution;
}

/**
 * Query and fragment of an address can hold what the user has typed, and keys: a link that launches a
 * task has all of it there.
 */
function cutAddresses<Properties extends EventProperties | undefined>(
  properties: Properties,
): Properties {
  if (!properties) return properties;
  // Only strings that begin with http: or https:, in any case, are cut, from the first ? or # to
  // the end; the s flag carries the cut across line breaks. Other values pass unchanged.
  const cut = Object.entries(properties).map(([key, value]) => [
    key,
    typeof value === "string" && /^https?:/i.test(value) ? value.replace(/[?#].*$/s, "") : value,
  ]);
  return Object.fromEntries(cut) as Properties;
}

/** What every event says besides its own properties, also those that the client sends by itself. */
export function addTavrelEventProperties(event: CaptureResult | null): CaptureResult | null {
  if (!event) return null;
  // Later spreads win, so an event's own properties override the contexts.
  const properties: EventProperties = {
    ...backendContext,
    ...cloudContext,
    ...websiteAttribution,
    ...event.properties,
  };
  // An event about another backend than the active one names its kind, but not always the rest.
  const deploymentKind =
    getDeploymentKindForBackend(properties.backend_kind) ??
    ["remote", "local"].find((kind) => kind === properties.deployment_kind) ??
    null;
  // The derived kind comes after the merged properties: with a local backend active, an event that
  // names "cloud" would otherwise keep the context's "local" instead of "remote". The client's own
  // properties come last, so no event can override them.
  return {
    ...event,
    properties: {
      ...cutAddresses(properties),
      deployment_kind: deploymentKind,
      ...TAVREL_EVENT_PROPERTIES,
    },
    $set: cutAddresses(event.$set),
    $set_once: cutAddresses(event.$set_once),
  };
}
