import type { IncomingHttpHeaders } from "node:http";

/** Browsers apply them to the page's whole origin, whichever address they came from. */
const ORIGIN_HEADERS = new Set([
  "set-cookie",
  "clear-site-data",
  "service-worker-allowed",
  "strict-transport-security",
  "report-to",
  "nel",
  // Asks for a password in the page's name.
  "www-authenticate",
]);

/** Gives a document an origin of its own, from which it reads nothing of the page's. */
const SANDBOX = "sandbox allow-scripts allow-forms allow-popups";

/** Where the sandbox stands on the page's origin, and what was asked of it. */
type Place = { address: string; path: string };

/**
 * What a sandbox answers is served on the page's own origin, and the page holds the key that runs
 * commands on this machine. So nothing in the answer may act beyond the sandbox's own address.
 */
export function confineAnswer(sent: IncomingHttpHeaders, place: Place): IncomingHttpHeaders {
  const headers: IncomingHttpHeaders = {};
  for (const name in sent) if (!ORIGIN_HEADERS.has(name)) headers[name] = sent[name];

  headers["x-content-type-options"] = "nosniff";
  if (/^application\/pdf\b/i.test(String(sent["content-type"]))) {
    // Browsers show no PDF in a sandbox. A second type in the header would count in place of this one.
    headers["content-type"] = "application/pdf";
  } else {
    const own = sent["content-security-policy"] ?? [];
    headers["content-security-policy"] = [own, SANDBOX].flat().join(", ");
  }
  if (sent.location !== undefined) headers.location = keepBelow(place, sent.location);
  return headers;
}

/** Browsers follow a redirect with the page's cookie: "/drav/rpc/signOut" would sign the user out. */
function keepBelow({ address, path }: Place, location: string): string | undefined {
  const base = `http://sandbox${path}`;
  if (!URL.canParse(location, base)) return undefined;
  const { protocol, pathname, search, hash } = new URL(location, base);
  return /^https?:$/.test(protocol) ? address + pathname + search + hash : undefined;
}
