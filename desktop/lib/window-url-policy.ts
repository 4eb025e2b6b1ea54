import type { OpenDecision } from "../shell/window-shell.ts";

// An address parser reports the IPv6 loopback in brackets.
const LOOPBACK_HOSTS = ["localhost", "127.0.0.1", "[::1]"];
/** What a link of the page may hand to the system; any other scheme could start anything. */
const BROWSABLE_SCHEMES = ["http:", "https:", "mailto:", "tel:"];

/** Whether an address may open inside a window of the application. */
export function isLoopbackAppUrl(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, hostname } = new URL(text);
  return ["http:", "https:"].includes(protocol) && LOOPBACK_HOSTS.includes(hostname);
}

/** Whether an address may be handed to the system's browser, mail program or telephone. */
export function isExternalBrowsableUrl(text: string): boolean {
  return URL.canParse(text) && BROWSABLE_SCHEMES.includes(new URL(text).protocol);
}

/** What becomes of an address that a page wants to open, in a new window or in its own. */
export function decideOpening(address: string): OpenDecision {
  // A sign-in opens its window blank at the click and points it elsewhere later.
  if (address === "about:blank" || isLoopbackAppUrl(address)) return "inside";
  return isExternalBrowsableUrl(address) ? "outside" : "refuse";
}
