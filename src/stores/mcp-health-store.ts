import type { McpErrorKind, McpTestResponse } from "@velquin/agent-server-client";
import { create } from "zustand";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { McpService } from "#/api/mcp/mcp-service.ts";
import { type TestedMcpServer, testMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { type InstalledMcpServer, wantsSignIn } from "#/utils/extensions/mcp-config.ts";
import { getCheckResult } from "#/utils/extensions/mcp-credential-check.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";

/** What the last test of a server has told. */
export type McpHealthState =
  | { status: "unchecked" }
  | { status: "checking"; checkId: number }
  | {
      status: "healthy";
      /** Some servers list their tools to anybody: a credential may still be wrong. */
      verification: "verified" | "connectivity-only";
      toolCount: number;
    }
  | { status: "failed"; kind: McpErrorKind; error: string };

/** By health key. Lives as long as the page. */
export const useMcpHealthStore = create<Partial<Record<string, McpHealthState>>>()(() => ({}));

const namesOf = (record: object = {}) => Object.keys(record).toSorted();

/** Also of those that carry a credential: a cloud keeps most credentials as headers. */
function namesOfHeaders({ headers, auth }: Extract<InstalledMcpServer, { url: string }>) {
  switch (auth?.strategy) {
    case "header":
      return namesOf({ ...headers, ...auth.headers });
    case "api_key":
      return namesOf({ ...headers, [auth.header_name || "Authorization"]: "" });
    case "bearer":
    case "basic":
      return namesOf({ ...headers, Authorization: "" });
    default:
      return namesOf(headers);
  }
}

/**
 * The same for a server whether its secrets are plain, masked or ciphertext. One that was changed in
 * another way has another key, and so no verdict yet.
 */
export function getMcpServerHealthKey(
  server: InstalledMcpServer,
  { backend, orgId }: ActiveBackend,
): string {
  const { type, name } = server;
  const place = [backend.id, orgId, type, name];
  if (server.type === "stdio") {
    const { command, args = [], env } = server;
    return JSON.stringify([...place, command, args, namesOf(env)]);
  }
  // What a cloud keeps as headers comes back without its kind.
  const hasKind = backend.kind !== "cloud" || wantsSignIn(server);
  const credential = hasKind ? (server.auth?.strategy ?? "none") : "headers";
  return JSON.stringify([...place, server.url, namesOfHeaders(server), credential]);
}

/** Servers refuse a wrong key while the connection is set up, which then looks like a broken one. */
const REFUSAL = /\b40[13]\b|unauthorized|forbidden|invalid[ _-]?(token|credentials?|api[ _-]?key)/i;

export function interpretMcpTestResponse(
  server: InstalledMcpServer,
  response: McpTestResponse,
): McpHealthState {
  if (!response.ok) {
    const { error, error_kind } = response;
    const isVague = error_kind === "connection" || error_kind === "unknown";
    const kind = isVague && REFUSAL.test(error) ? "credentials" : error_kind;
    return { status: "failed", kind, error };
  }
  const check = getCheckResult(server, response);
  const verification = check && !check.is_error ? "verified" : "connectivity-only";
  return { status: "healthy", verification, toolCount: response.tools.length };
}

const setHealth = (key: string, health: McpHealthState | undefined) =>
  useMcpHealthStore.setState({ [key]: health });

let lastCheckId = 0;

/** Shows the verdict of a test, unless a later one has begun or the server has changed meanwhile. */
async function checkHealth<Tested extends { response: McpTestResponse }>(
  server: InstalledMcpServer,
  test: (environment: ActiveBackend) => Promise<Tested>,
): Promise<Tested | null> {
  const environment = getActiveBackend();
  const key = getMcpServerHealthKey(server, environment);
  const checkId = ++lastCheckId;
  setHealth(key, { status: "checking", checkId });
  function finish(health: McpHealthState) {
    const current = useMcpHealthStore.getState()[key];
    if (current?.status === "checking" && current.checkId === checkId) setHealth(key, health);
  }
  try {
    const tested = await test(environment);
    finish(interpretMcpTestResponse(server, tested.response));
    return tested;
  } catch (error) {
    finish({ status: "failed", kind: "unknown", error: getApiErrorMessage(error, String(error)) });
    return null;
  }
}

/** Never fails: the card of the server tells how it went. */
export async function probeMcpServerHealth(server: InstalledMcpServer): Promise<void> {
  await checkHealth(server, async (environment) => ({
    response: await connect(environment, McpService).testServer(server),
  }));
}

/** The same with a new sign-in, which the caller has to save. Null when nobody has answered. */
export const reauthorizeMcpServerHealth = (
  server: InstalledMcpServer,
): Promise<TestedMcpServer | null> => checkHealth(server, () => testMcpServer(server));

/** For a server that was tested before it was saved. */
export function seedMcpServerHealth({ server, response, environment }: TestedMcpServer): void {
  // A cloud doesn't start programs to test them, so its answer says nothing.
  if (server.type === "stdio" && environment.backend.kind === "cloud") return;
  setHealth(getMcpServerHealthKey(server, environment), interpretMcpTestResponse(server, response));
}

export function clearMcpServerHealth(server: InstalledMcpServer, environment: ActiveBackend): void {
  setHealth(getMcpServerHealthKey(server, environment), undefined);
}
