import { validateLocalBackend } from "#/api/agent-server-compatibility/agent-server-info.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";

const TEST_TIMEOUT_MS = 5000;

/** What a form for a backend asks the user for. */
export type BackendFormPayload = Pick<Backend, "name" | "host" | "apiKey" | "kind">;
export type ConnectionTestResult = { agentServerVersion: string | null };

/** Fails when the page can't work with the agent server. A cloud is only asked once it is stored. */
export async function testBackendConnection(
  backend: BackendFormPayload,
): Promise<ConnectionTestResult> {
  if (backend.kind === "cloud") return { agentServerVersion: null };
  return { agentServerVersion: await validateLocalBackend(backend, TEST_TIMEOUT_MS) };
}
