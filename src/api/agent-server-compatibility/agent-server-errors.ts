/*
 * Defines the failures with which the agent server check ends, and the predicates that tell a
 * caller what a caught failure means. The base class covers a missing backend or a failed request.
 * Its two subclasses cover a version that is too old and one that can't be read, and use one text
 * as both message and details. The predicates go by name, code, HTTP status or message instead of
 * by subclass, so changing one of those values in a class changes what the predicates answer.
 */
import { INVALID_BACKEND_API_KEY_ERROR } from "#/api/backend-registry/health-errors.ts";
import { isAuthRequired } from "#/api/agent-server-config.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION } from "./agent-server-version.ts";

const NO_BACKEND_MESSAGE =
  "No agent server backend is configured yet. Add a backend to get started.";
const UNREACHABLE_MESSAGE =
  "Could not connect to the configured agent server. Make sure it is running and reachable, then reload the page.";

/** The page can't work with its agent server, and asking again changes nothing. */
export class AgentServerUnavailableError extends Error {
  /**
   * Typed as string so that a subclass can narrow it to its own literal.
   */
  override readonly name: string = "AgentServerUnavailableError";
  /** What the failed request said. */
  readonly details: string | null;
  readonly noBackendConfigured: boolean;

  /**
   * A non-empty message wins; otherwise noBackendConfigured picks one of the two fixed texts. A
   * request that failed with "HTTP 500" therefore shows the unreachable text and keeps "HTTP 500"
   * in details.
   */
  constructor(details: string | null, { noBackendConfigured = false, message = "" } = {}) {
    super(message || (noBackendConfigured ? NO_BACKEND_MESSAGE : UNREACHABLE_MESSAGE));
    this.details = details;
    this.noBackendConfigured = noBackendConfigured;
  }
}

const UNSUPPORTED_VERSION_CODE = "AGENT_SERVER_UNSUPPORTED_VERSION";

export class AgentServerUnsupportedVersionError extends AgentServerUnavailableError {
  override readonly name = "AgentServerUnsupportedVersionError";
  readonly code = UNSUPPORTED_VERSION_CODE;
  readonly requiredVersion = MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION;
  readonly actualVersion: string;

  constructor(actualVersion: string) {
    const message = `Agent Tavrel requires agent-server ${MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION} or newer; this backend is running ${actualVersion}. Please upgrade the agent-server backend.`;
    super(message, { message });
    this.actualVersion = actualVersion;
  }
}

export class AgentServerUnknownVersionError extends AgentServerUnavailableError {
  override readonly name = "AgentServerUnknownVersionError";
  readonly code = "AGENT_SERVER_UNKNOWN_VERSION";
  readonly requiredVersion = MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION;
  readonly actualVersion: string | null;

  constructor(actualVersion: string | null) {
    // Null leaves the sentence out, while a server that says "Unknown" is quoted as it wrote it.
    const reported = actualVersion === null ? "" : ` It reported "${actualVersion}".`;
    const message = `Could not determine this backend's agent-server version.${reported} Agent Tavrel requires agent-server ${MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION} or newer, but this backend did not return a valid version from /server_info. Restart or rebuild the agent-server backend, then try again.`;
    super(message, { message });
    this.actualVersion = actualVersion;
  }
}

/** By its name, so that a copy that lost its class on the way is recognised too. */
export function isAgentServerUnavailableError(error: unknown): boolean {
  // Object() turns null and undefined into an empty object, so that reading name from them doesn't
  // throw.
  const { name } = Object(error) as { name?: unknown };
  return (
    name === "AgentServerUnavailableError" ||
    name === "AgentServerUnsupportedVersionError" ||
    name === "AgentServerUnknownVersionError"
  );
}

function isAgentServerUnsupportedVersionError(error: unknown): boolean {
  return (Object(error) as { code?: unknown }).code === UNSUPPORTED_VERSION_CODE;
}

/** The session key that the user once typed no longer holds. */
export function isAgentServerAuthError(error: unknown): boolean {
  return isAuthRequired() && isSdkHttpStatusError(error, 401);
}

/** The server has decided: asking again changes nothing. */
export function isDefinitiveLocalBackendError(error: unknown): boolean {
  // An unknown version carries another code and gives false here: 1.63.9 is a final answer, "1.64"
  // is not.
  return (
    isAgentServerUnsupportedVersionError(error) ||
    (error instanceof Error && error.message === INVALID_BACKEND_API_KEY_ERROR)
  );
}
