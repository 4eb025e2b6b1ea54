const CLOUD_DOMAIN = "cloud.velquin.example";

/** Whether an address, with or without its scheme, belongs to Velquin Cloud. */
export function isVelquinCloudHost(addressOrOrigin: string): boolean {
  const address = addressOrOrigin.includes("://") ? addressOrOrigin : `https://${addressOrOrigin}`;
  if (!URL.canParse(address)) return false;
  const { hostname } = new URL(address);
  return hostname === CLOUD_DOMAIN || hostname.endsWith(`.${CLOUD_DOMAIN}`);
}
