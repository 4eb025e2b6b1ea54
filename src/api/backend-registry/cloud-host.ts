/**
 * Decides whether two addresses mean the same cloud by reducing each to a key of scheme, canonical
 * host name and port, and comparing the keys.
 */
const CURRENT_CLOUD_DOMAIN = "cloud.velquin.example";
const LEGACY_CLOUD_DOMAIN = "velquin-cloud.example";

export function normalizeCloudHost(value: string | null | undefined): string | null {
  const host = value?.trim().replace(/\/+$/, "");
  if (!host) return null;
  return /^https?:\/\//i.test(host) ? host : `https://${host}`;
}

/** One name for each cloud host, whichever of the domains and aliases it is called by. */
function canonicalizeCloudHostname(hostname: string): string {
  const name = hostname.toLowerCase();
  // Goes before the rule for subdomains, which would turn the old "app." alias into the new one
  // instead of the bare domain.
  if (name === `app.${LEGACY_CLOUD_DOMAIN}` || name === `app.${CURRENT_CLOUD_DOMAIN}`) {
    return CURRENT_CLOUD_DOMAIN;
  }
  if (name === LEGACY_CLOUD_DOMAIN) return CURRENT_CLOUD_DOMAIN;
  if (!name.endsWith(`.${LEGACY_CLOUD_DOMAIN}`)) return name;
  // The cut leaves the dot: "eu.velquin-cloud.example" becomes "eu." and then
  // "eu.cloud.velquin.example".
  return name.slice(0, -LEGACY_CLOUD_DOMAIN.length) + CURRENT_CLOUD_DOMAIN;
}

function getCloudHostComparisonKey(value: string | null | undefined): string | null {
  const host = normalizeCloudHost(value);
  if (host === null) return null;
  if (!URL.canParse(host)) return host.toLowerCase();
  const { protocol, hostname, port } = new URL(host);
  // `URL` gives an empty port for a scheme's default, so ":443" under https adds nothing. Paths
  // are ignored.
  return `${protocol}//${canonicalizeCloudHostname(hostname)}${port && `:${port}`}`;
}

export function isSameCloudHost(
  host: string | null | undefined,
  lockedHost: string | null | undefined,
): boolean {
  const key = getCloudHostComparisonKey(host);
  // Without the null check two missing addresses would count as the same host.
  return key !== null && key === getCloudHostComparisonKey(lockedHost);
}
