import * as client from "@velquin/agent-server-client";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { AGENT_TAVREL_CLIENT_HEADERS } from "#/api/client-source.ts";

const headers = AGENT_TAVREL_CLIENT_HEADERS;

export function startDeviceFlow(host: string) {
  return client.startDeviceFlow(host, { headers });
}

export function pollForToken(
  host: string,
  deviceCode: string,
  options: { interval?: number; signal: AbortSignal },
) {
  return client.pollForToken(host, deviceCode, { ...options, headers });
}

/** Whether the page may open or offer the address that a cloud gave. */
export function isValidVerificationUrl(address: string): boolean {
  return URL.canParse(address) && new URL(address).protocol === "https:";
}

/** Lets Velquin Cloud tell where its new users come from. */
export function withLocalSignupSource(verificationUrl: string, host: string): string {
  if (getLockedCloudHost() || !client.isVelquinCloudHost(host)) return verificationUrl;
  const address = new URL(verificationUrl);
  if (!client.isVelquinCloudHost(address.origin)) return verificationUrl;
  address.searchParams.set("signup_entry_source", "local_tavrel");
  return address.href;
}
