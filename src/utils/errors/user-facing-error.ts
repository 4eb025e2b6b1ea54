export const CORS_OR_NETWORK_ERROR_MESSAGE =
  "Disconnected (check URL or network). Check that the backend URL is correct and the backend server is reachable. If the backend is on another origin, check that it allows this frontend origin.";
export const BACKEND_REQUEST_TIMEOUT_MESSAGE =
  "Disconnected (request timed out). Check that the backend URL is correct and reachable.";

const MAX_CAUSE_DEPTH = 4;

/** What browsers, proxies and earlier versions of the text above say. */
const NETWORK_PHRASES = [
  "disconnected (check cors or network)",
  "disconnected (check url or network)",
  "blocked by cors",
  "failed to fetch",
  "network error",
  "load failed",
  "networkerror when attempting to fetch resource",
];

/** The last one is the text above, so that a stored copy of it is still recognised. */
const TIMEOUT_PHRASES = [
  "request timeout",
  "timeout after",
  "backend request timed out",
  "disconnected (request timed out)",
];

/** The messages along the chain of causes, the outermost first. */
function collectErrorMessages(error: unknown): string[] {
  const messages: string[] = [];
  const visited = new Set<unknown>();
  let current = error;
  while (current != null && !visited.has(current) && visited.size < MAX_CAUSE_DEPTH) {
    visited.add(current);
    const { message, cause } =
      typeof current === "string"
        ? { message: current }
        : (current as { message?: unknown; cause?: unknown });
    if (typeof message === "string" && message !== "") messages.push(message);
    current = cause;
  }
  return messages;
}

export function isCorsOrNetworkErrorMessage(message: string | null | undefined): boolean {
  const text = message?.toLowerCase() ?? "";
  return (
    NETWORK_PHRASES.some((phrase) => text.includes(phrase)) ||
    (text.includes("cors") && text.includes("blocked"))
  );
}

export function isCorsOrNetworkError(error: unknown): boolean {
  return collectErrorMessages(error).some(isCorsOrNetworkErrorMessage);
}

export function isBackendRequestTimeoutMessage(message: string | null | undefined): boolean {
  const text = message?.toLowerCase() ?? "";
  return TIMEOUT_PHRASES.some((phrase) => text.includes(phrase));
}

/** A sentence that the user can act on; null when the error has none to offer. */
export function getUserFacingConnectionErrorMessage(error: unknown): string | null {
  const messages = collectErrorMessages(error);
  if (messages.some(isCorsOrNetworkErrorMessage)) return CORS_OR_NETWORK_ERROR_MESSAGE;
  if (messages.some(isBackendRequestTimeoutMessage)) return BACKEND_REQUEST_TIMEOUT_MESSAGE;
  return messages[0] ?? null;
}
